import { realpath, stat } from "node:fs/promises";
import { posix, resolve, win32 } from "node:path";
import { dialog, shell } from "electron";
import { isOnAnotherComputer } from "./files";
import { inLanguage } from "./language";

/** What opens in a program that shows or plays it, on every system. */
const documentTypes = new Set(
  `.pdf .txt .md .markdown .csv .tsv .json .log .html .htm .rtf .rtfd .epub
   .doc .docx .xls .xlsx .ppt .pptx .odt .ods .odp .pages .numbers .key
   .png .jpg .jpeg .gif .webp .avif .svg .bmp .tif .tiff .heic
   .mp3 .m4a .wav .ogg .opus .flac .aac .mp4 .m4v .mov .webm .mkv .avi`.split(/\s+/),
);

/** Windows overlooks dots and blanks at the end of a name. */
const typeOf = (path: string, { extname }: typeof posix) =>
  extname(path.replace(/[. ]+$/, "")).toLowerCase();

/** Whether opening a file or folder of this name shows it, and starts nothing else. */
export function isShownWhenOpened(
  path: string,
  isFolder: boolean,
  platform: NodeJS.Platform = process.platform,
): boolean {
  const type = typeOf(path, platform === "win32" ? win32 : posix);
  // Programs of macOS are folders whose names have a type.
  if (isFolder) return platform !== "darwin" || type === "" || documentTypes.has(type);
  return documentTypes.has(type);
}

async function mayReachOtherComputer(path: string) {
  const { response } = await dialog.showMessageBox({
    type: "question",
    message: inLanguage(
      "要打开另一台计算机上的文件吗？它会得知你的用户名。",
      "Open this file on another computer, which will learn your user name?",
    ),
    detail: path,
    buttons: [inLanguage("打开", "Open"), inLanguage("取消", "Cancel")],
    defaultId: 1,
    cancelId: 1,
  });
  return response === 0;
}

/**
 * Opens a file or folder as a double click would, as long as that only shows it: paths come from
 * links that anybody may have written. Everything else is shown in its folder.
 */
export async function openPath(
  requested: unknown,
): Promise<{ ok: true } | { ok: false; error: string }> {
  const trimmed = typeof requested === "string" ? requested.trim() : "";
  if (!trimmed) return { ok: false, error: "empty path" };
  if (isOnAnotherComputer(trimmed) && !(await mayReachOtherComputer(trimmed))) {
    return { ok: false, error: "declined" };
  }

  // An absolute path cannot be taken for an address or an option.
  const path = resolve(trimmed);
  try {
    const isFolder = (await stat(path)).isDirectory();
    const names = [path, await realpath(path)];
    if (!names.every((name) => isShownWhenOpened(name, isFolder))) {
      shell.showItemInFolder(path);
      return { ok: true };
    }
  } catch (error) {
    return { ok: false, error: error instanceof Error ? error.message : String(error) };
  }
  const error = await shell.openPath(path);
  return error ? { ok: false, error } : { ok: true };
}

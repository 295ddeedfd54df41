import { realpath, stat } from "node:fs/promises";
import { posix, resolve, win32 } from "node:path";
import { shell } from "electron";

/** What the system runs when it is opened; Windows adds the types that PATHEXT names. */
const programTypes: Partial<Record<NodeJS.Platform, string[]>> = {
  win32: [".lnk", ".url", ".scr", ".msi", ".hta", ".reg", ".jar"],
  darwin: [".app", ".command", ".terminal", ".pkg"],
  linux: [".desktop", ".appimage", ".run"],
};

/** Whether opening a file would start a program instead of showing a document. */
export async function isProgram(
  path: string,
  platform: NodeJS.Platform = process.platform,
): Promise<boolean> {
  const types = programTypes[platform] ?? [];
  if (platform === "win32") {
    // Windows overlooks dots and blanks at the end of a name.
    const type = win32.extname(path.replace(/[. ]+$/, "")).toLowerCase();
    const runnable = process.env.PATHEXT?.toLowerCase().split(";") ?? [];
    return type !== "" && [...types, ".exe", ".com", ".bat", ".cmd", ...runnable].includes(type);
  }
  const type = posix.extname(path).toLowerCase();
  if (type || platform !== "darwin") return types.includes(type);
  const file = await stat(path).catch(() => undefined);
  return file?.isFile() === true && (file.mode & 0o111) !== 0;
}

/**
 * Opens a file or folder as a double click would, but never starts a program: paths come from
 * links that anybody may have written. A program is shown in its folder.
 */
export async function openPath(
  requested: unknown,
): Promise<{ ok: true } | { ok: false; error: string }> {
  const trimmed = typeof requested === "string" ? requested.trim() : "";
  if (!trimmed) return { ok: false, error: "empty path" };

  // An absolute path cannot be taken for an address or an option.
  const path = resolve(trimmed);
  const linkTarget = await realpath(path).catch(() => path);
  if ((await isProgram(path)) || (await isProgram(linkTarget))) {
    shell.showItemInFolder(path);
    return { ok: true };
  }
  const error = await shell.openPath(path);
  return error ? { ok: false, error } : { ok: true };
}

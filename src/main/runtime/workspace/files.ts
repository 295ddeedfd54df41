import type { Stats } from "node:fs";
import { access, constants, open, readdir, stat } from "node:fs/promises";
import { basename, join, relative, sep } from "node:path";
import { replaceFile } from "../../files";
import { assertInsideRoot } from "./containment";
import { inPlaceOf, textOfFile } from "./fileText";

const MAX_LIST_ENTRIES = 500;
const MAX_READ_BYTES = 524_288;
const MAX_WRITE_BYTES = 524_288;

const SKIPPED_NAMES = new Set([".git", "node_modules", ".DS_Store"]);

interface WorkspaceEntry {
  name: string;
  /** From the workspace folder on, with "/" on every system. */
  path: string;
  kind: "directory" | "file";
  /** Missing for what has no content of its own. */
  size?: number;
}

const statusOf = (path: string): Promise<Stats | null> =>
  stat(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === "ENOENT") return null;
    throw error;
  });

export async function workspaceList(
  rootPath: string,
  relativeDir: string,
): Promise<WorkspaceEntry[]> {
  const shownFolder = join(rootPath, relativeDir);
  const folder = await assertInsideRoot(rootPath, shownFolder);
  const names = (await readdir(folder)).slice(0, MAX_LIST_ENTRIES);
  const entries = await Promise.all(
    names
      .filter((name) => !SKIPPED_NAMES.has(name))
      .map(async (name): Promise<WorkspaceEntry | null> => {
        const status = await stat(join(folder, name)).catch(() => null);
        if (!status) return null;
        const path = relative(rootPath, join(shownFolder, name)).replaceAll(sep, "/");
        if (status.isDirectory()) return { name, path, kind: "directory" };
        return { name, path, kind: "file", ...(status.isFile() && { size: status.size }) };
      }),
  );
  return entries
    .filter((entry) => entry !== null)
    .sort((one, other) => one.kind.localeCompare(other.kind) || one.name.localeCompare(other.name));
}

/** Of a long file, one byte more than agents get of it. */
async function readStart(path: string): Promise<Buffer> {
  const file = await open(path);
  try {
    // The size of a file that is being written, or that a driver makes up, says little.
    const bytes = Buffer.allocUnsafe(MAX_READ_BYTES + 1);
    let length = 0;
    for (let read = -1; read !== 0; length += read) {
      ({ bytesRead: read } = await file.read(bytes, length));
    }
    return bytes.subarray(0, length);
  } finally {
    await file.close();
  }
}

/** Of a long file only the start is read. */
export async function workspaceReadFile(
  rootPath: string,
  relativePath: string,
): Promise<{ content: string; truncated: boolean }> {
  const path = await assertInsideRoot(rootPath, join(rootPath, relativePath));
  const status = await stat(path);
  if (!status.isFile()) throw new Error("Not a file");
  const bytes = await readStart(path);
  const content = textOfFile(bytes.subarray(0, MAX_READ_BYTES));
  return { content, truncated: bytes.length > MAX_READ_BYTES };
}

/** Windows lets programs make files of these names, but its own can neither open nor delete them. */
const LOST_ON_WINDOWS = /^(con|prn|aux|nul|(com|lpt)\d)(\.|$)|[. ]$/i;

export type WriteMode = "create" | "overwrite";

/** Answers the number of bytes written. */
export async function workspaceWriteFile(
  rootPath: string,
  relativePath: string,
  content: string,
  mode: WriteMode,
): Promise<number> {
  const path = await assertInsideRoot(rootPath, join(rootPath, relativePath));
  if (Buffer.byteLength(content) > MAX_WRITE_BYTES) {
    throw new Error(`Content exceeds maximum write size (${MAX_WRITE_BYTES} bytes)`);
  }
  const replaced = await statusOf(path);
  if (replaced && !replaced.isFile()) throw new Error("Not a file");
  if (replaced && mode === "create") throw new Error("File already exists");
  if (!replaced && mode === "overwrite") throw new Error("File does not exist");
  if (process.platform === "win32" && !replaced && LOST_ON_WINDOWS.test(basename(path))) {
    throw new Error("Windows takes no file of this name");
  }
  let bytes: Uint8Array = Buffer.from(content);
  if (replaced) {
    // Renaming another file over a protected one would not ask.
    await access(path, constants.W_OK);
    bytes = inPlaceOf(await readStart(path), content);
  }
  await replaceFile(path, bytes);
  return bytes.length;
}

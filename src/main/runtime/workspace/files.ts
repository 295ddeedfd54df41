import type { Stats } from "node:fs";
import { access, constants, open, readdir, stat } from "node:fs/promises";
import { basename, join, relative, sep } from "node:path";
import { crc32 } from "node:zlib";
import { replaceFile } from "../../files";
import type { SessionKey } from "../sessionSlots";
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

interface WorkspaceListing {
  /** There for a folder with more names than are listed. */
  truncated?: true;
  entries: WorkspaceEntry[];
}

export async function workspaceList(
  rootPath: string,
  relativeDir: string,
): Promise<WorkspaceListing> {
  const shownFolder = join(rootPath, relativeDir);
  const folder = await assertInsideRoot(rootPath, shownFolder);
  const names = await readdir(folder);
  const found = await Promise.all(
    names
      .slice(0, MAX_LIST_ENTRIES)
      .filter((name) => !SKIPPED_NAMES.has(name))
      .map(async (name): Promise<WorkspaceEntry | null> => {
        const status = await stat(join(folder, name)).catch(() => null);
        if (!status) return null;
        const path = relative(rootPath, join(shownFolder, name)).replaceAll(sep, "/");
        if (status.isDirectory()) return { name, path, kind: "directory" };
        return { name, path, kind: "file", ...(status.isFile() && { size: status.size }) };
      }),
  );
  const entries = found
    .filter((entry) => entry !== null)
    .sort((one, other) => one.kind.localeCompare(other.kind) || one.name.localeCompare(other.name));
  return { ...(names.length > MAX_LIST_ENTRIES && { truncated: true }), entries };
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

/** What each chat has last read or written in a place. On that it builds what it writes there next. */
const knownStates = new Map<string, number | "unseen">();

const placeOf = (chat: SessionKey, path: string) => JSON.stringify([chat, path]);

const stateOf = (bytes: Uint8Array) => crc32(bytes.subarray(0, MAX_READ_BYTES + 1));

/** Of a long file only the start is read. */
export async function workspaceReadFile(
  rootPath: string,
  relativePath: string,
  chat: SessionKey,
): Promise<{ content: string; truncated: boolean }> {
  const path = await assertInsideRoot(rootPath, join(rootPath, relativePath));
  const status = await stat(path);
  if (!status.isFile()) throw new Error("Not a file");
  const bytes = await readStart(path);
  knownStates.set(placeOf(chat, path), stateOf(bytes));
  const content = textOfFile(bytes.subarray(0, MAX_READ_BYTES));
  return { content, truncated: bytes.length > MAX_READ_BYTES };
}

/** Windows lets programs make files of these names, but its own can neither open nor delete them. */
const LOST_ON_WINDOWS = /^(con|prn|aux|nul|(com|lpt)\d)(\.|$)|[. ]$/i;

/** What is written over a file, by a chat that last knew it so. None takes along what it has not seen. */
async function replacementFor(path: string, content: string, known?: number | "unseen") {
  // Renaming another file over a protected one would not ask.
  await access(path, constants.W_OK);
  const before = await readStart(path);
  const isKnown = known !== undefined;
  if (isKnown && known !== stateOf(before)) {
    throw new Error("Read the file first: it holds what you have not seen");
  }
  if (isKnown && before.length > MAX_READ_BYTES) {
    throw new Error("Only the start of the file was read, and the rest would be lost");
  }
  return inPlaceOf(before, Buffer.from(content));
}

export type WriteMode = "create" | "overwrite";

/** Answers the number of bytes written. */
export async function workspaceWriteFile(
  rootPath: string,
  relativePath: string,
  content: string,
  mode: WriteMode,
  chat: SessionKey,
): Promise<number> {
  const path = await assertInsideRoot(rootPath, join(rootPath, relativePath));
  if (Buffer.byteLength(content) > MAX_WRITE_BYTES) {
    throw new Error(`Content exceeds maximum write size (${MAX_WRITE_BYTES} bytes)`);
  }
  const replaced = await statusOf(path);
  if (replaced && !replaced.isFile()) throw new Error("Not a file");
  const place = placeOf(chat, path);
  if (replaced && mode === "create") {
    // Whoever then wants to replace it has to look at it first.
    if (!knownStates.has(place)) knownStates.set(place, "unseen");
    throw new Error("File already exists");
  }
  if (!replaced && mode === "overwrite") throw new Error("File does not exist");
  if (process.platform === "win32" && !replaced && LOST_ON_WINDOWS.test(basename(path))) {
    throw new Error("Windows takes no file of this name");
  }
  const bytes = replaced
    ? await replacementFor(path, content, knownStates.get(place))
    : new TextEncoder().encode(content);
  await replaceFile(path, bytes);
  knownStates.set(place, stateOf(bytes));
  return bytes.length;
}

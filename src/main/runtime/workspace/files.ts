import type { Stats } from "node:fs";
import { access, constants, type FileHandle, open, readdir, stat } from "node:fs/promises";
import { basename, dirname, join, relative, sep } from "node:path";
import { crc32 } from "node:zlib";
import { onceLetGo, replaceFile, statusOf } from "../../files";
import { createQueues } from "../../queue";
import type { SessionKey } from "../sessionSlots";
import { assertInsideRoot } from "./containment";
import { inPlaceOf, isPlain, textOfFile } from "./fileText";
import { type KnownFile, knownFile, rememberFile } from "./knownFiles";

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

const marksOf = (content: Buffer) => ({
  checksum: crc32(content.subarray(0, MAX_READ_BYTES + 1)),
  isPlain: isPlain(content),
});

const knownBy = ({ ino, size, mtimeMs }: Stats, marks: ReturnType<typeof marksOf>): KnownFile => ({
  ino,
  size,
  mtimeMs,
  ...marks,
});

async function withFile<Result>(path: string, act: (file: FileHandle) => Promise<Result>) {
  const file = await onceLetGo(() => open(path));
  try {
    return await act(file);
  } finally {
    await file.close();
  }
}

/** Of a long file, one byte more than agents get of it. */
async function readStart(file: FileHandle): Promise<Buffer> {
  // The size of a file that is being written, or that a driver makes up, says little.
  const bytes = Buffer.allocUnsafe(MAX_READ_BYTES + 1);
  let length = 0;
  for (let read = -1; read !== 0; length += read) {
    ({ bytesRead: read } = await file.read(bytes, length));
  }
  return bytes.subarray(0, length);
}

/** Its status is from before, so that whatever happens to the file from then on shows later. */
async function lookAt(path: string, status: Stats) {
  const bytes = await withFile(path, readStart);
  return { bytes, known: knownBy(status, marksOf(bytes)) };
}

const NOT_SEEN = "Read the file first: it holds what you have not seen";
const NOT_WHOLE =
  "Only the start of the file was read, and the rest would be lost: change it with a command";

/** Fails for a file that holds something else by now. It is read only where something has touched it. */
const assertUnchanged = (path: string, known: KnownFile) =>
  withFile(path, async (file) => {
    // An open file tells its own status, and not what the system remembers of another computer's folder.
    const now = await file.stat();
    const isTouched =
      now.ino !== known.ino || now.size !== known.size || now.mtimeMs !== known.mtimeMs;
    if (isTouched && crc32(await readStart(file)) !== known.checksum) throw new Error(NOT_SEEN);
    return now;
  });

/** Of a long file only the start is read. */
export async function workspaceReadFile(
  rootPath: string,
  relativePath: string,
  chat: SessionKey,
): Promise<{ content: string; truncated: boolean }> {
  const path = await assertInsideRoot(rootPath, join(rootPath, relativePath));
  const status = await stat(path);
  if (!status.isFile()) throw new Error("Not a file");
  const { bytes, known } = await lookAt(path, status);
  const truncated = bytes.length > MAX_READ_BYTES;
  rememberFile(chat, path, truncated ? NOT_WHOLE : known);
  return { content: textOfFile(bytes.subarray(0, MAX_READ_BYTES)), truncated };
}

/** Windows lets programs make files of these names, but its own can neither open nor delete them. */
const LOST_ON_WINDOWS = /^(con|prn|aux|nul|(com|lpt)\d)(\.|$)|[. ]$/i;

/** The bytes to write in place of a file, and the old file for which they were made. */
async function replacementFor(
  path: string,
  status: Stats,
  text: Buffer,
  known?: KnownFile | string,
) {
  if (typeof known === "string") throw new Error(known);
  if (known?.isPlain) return { bytes: text, old: known };
  const now = await lookAt(path, status);
  if (known && known.checksum !== now.known.checksum) throw new Error(NOT_SEEN);
  return { bytes: inPlaceOf(now.bytes, text), old: now.known };
}

async function assertAbsent(path: string): Promise<null> {
  if (await statusOf(path)) throw new Error("File already exists");
  return null;
}

/** Of two chats that write over a file at the same moment, the second has to see what the first has written. */
const writesTo = createQueues<string>();

export type WriteMode = "create" | "overwrite";

/** Answers the number of bytes written. */
export async function workspaceWriteFile(
  rootPath: string,
  relativePath: string,
  content: string,
  mode: WriteMode,
  chat: SessionKey,
): Promise<number> {
  const [path, text] = await Promise.all([
    assertInsideRoot(rootPath, join(rootPath, relativePath)),
    Buffer.from(content),
  ]);
  if (text.length > MAX_WRITE_BYTES) {
    throw new Error(`Content exceeds maximum write size (${MAX_WRITE_BYTES} bytes)`);
  }
  const status = await statusOf(path);
  if (status && !status.isFile()) throw new Error("Not a file");
  if (status && mode === "create") {
    // Whoever then wants to replace it has to look at it first.
    if (!knownFile(chat, path)) rememberFile(chat, path, NOT_SEEN);
    throw new Error("File already exists");
  }
  if (!status && mode === "overwrite") throw new Error("File does not exist");
  if (process.platform === "win32" && !status && LOST_ON_WINDOWS.test(basename(path))) {
    throw new Error("Windows takes no file of this name");
  }
  // Else the system would name a file of ours that it can't put there.
  if (!status) await stat(dirname(path));
  const { bytes, old } = status
    ? await replacementFor(path, status, text, knownFile(chat, path))
    : { bytes: text, old: null };
  async function lookAtOld() {
    if (!old) return assertAbsent(path);
    // Renaming another file over a protected one would not ask.
    const [now] = await Promise.all([assertUnchanged(path, old), access(path, constants.W_OK)]);
    return now;
  }
  const replacing = writesTo(path)(() => replaceFile(path, bytes, lookAtOld));
  // Worked out while the disk is at work.
  const marks = marksOf(bytes);
  rememberFile(chat, path, knownBy(await replacing, marks));
  return bytes.length;
}

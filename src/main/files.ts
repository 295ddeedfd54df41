import { randomBytes } from "node:crypto";
import {
  chmodSync,
  readFileSync,
  renameSync,
  rmSync,
  type Stats,
  statSync,
  writeFileSync,
} from "node:fs";
import { chmod, rename, rm, stat, writeFile } from "node:fs/promises";
import { dirname, join, win32 } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

/** Windows signs in to the computer that such a path names as soon as it is looked at. */
export const isOnAnotherComputer = (path: string, platform: NodeJS.Platform = process.platform) =>
  platform === "win32" && win32.resolve(path).startsWith("\\\\");

const HELD_LIMIT_MS = 1000;
const HELD_PAUSE_MS = 10;

const HELD = ["EPERM", "EACCES", "EBUSY"];

/** Windows refuses what another program keeps to itself, for as long as it does so. */
const isHeld = (error: unknown) =>
  process.platform === "win32" && HELD.includes((error as NodeJS.ErrnoException).code ?? "");

/** Acts once no other program keeps the file to itself. */
export async function onceLetGo<Result>(act: () => Promise<Result>): Promise<Result> {
  const deadline = performance.now() + HELD_LIMIT_MS;
  for (;;) {
    try {
      return await act();
    } catch (error) {
      if (!isHeld(error) || performance.now() > deadline) throw error;
    }
    await wait(HELD_PAUSE_MS);
  }
}

const pause = new Int32Array(new SharedArrayBuffer(4));

/**
 * The same before anything else happens, for the few files that are the client's alone. Only virus
 * scanners and indexers open these, for some milliseconds after each change.
 */
function actOnceLetGo<Result>(act: () => Result): Result {
  const deadline = performance.now() + HELD_LIMIT_MS;
  for (;;) {
    try {
      return act();
    } catch (error) {
      if (!isHeld(error) || performance.now() > deadline) throw error;
    }
    Atomics.wait(pause, 0, 0, HELD_PAUSE_MS);
  }
}

/** The text of a file, or null when there is none. A file that is there but cannot be read fails. */
export function readFileIfThere(path: string): string | null {
  try {
    return actOnceLetGo(() => readFileSync(path, "utf8"));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
}

/** A new file beside another one. With that one's name in it, its own could get too long. */
const neighbourOf = (path: string) => join(dirname(path), `.${randomBytes(8).toString("hex")}.tmp`);

/** Null for what is not there. */
export const statusOf = (path: string): Promise<Stats | null> =>
  stat(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === "ENOENT") return null;
    throw error;
  });

/**
 * Writes a whole file so that readers, and the next start after a power cut, find either the old
 * content or the new one, never a part. A file that was there keeps its permissions. `lookAtOld` is
 * called right before the old file goes, and keeps it by throwing.
 */
export async function replaceFile(
  path: string,
  content: string | Uint8Array,
  lookAtOld = () => statusOf(path),
): Promise<Stats> {
  const neighbour = neighbourOf(path);
  try {
    await writeFile(neighbour, content, { flush: true });
    return await onceLetGo(async () => {
      const [written, old] = await Promise.all([stat(neighbour), lookAtOld()]);
      // In another computer's folder nobody may change permissions, but there all files have the same.
      if (old && old.mode !== written.mode) await chmod(neighbour, old.mode);
      await rename(neighbour, path);
      return written;
    });
  } catch (error) {
    await rm(neighbour, { force: true });
    throw error;
  }
}

/** The same at once, for the client's own files. */
export function replaceOwnFile(path: string, text: string): void {
  const neighbour = neighbourOf(path);
  try {
    writeFileSync(neighbour, text, { flush: true });
    const old = statSync(path, { throwIfNoEntry: false });
    if (old && old.mode !== statSync(neighbour).mode) chmodSync(neighbour, old.mode);
    actOnceLetGo(() => renameSync(neighbour, path));
  } catch (error) {
    rmSync(neighbour, { force: true });
    throw error;
  }
}

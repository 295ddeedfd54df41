import { randomBytes } from "node:crypto";
import { chmodSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { dirname, join, win32 } from "node:path";

/** Windows signs in to the computer that such a path names as soon as it is looked at. */
export const isOnAnotherComputer = (path: string, platform: NodeJS.Platform = process.platform) =>
  platform === "win32" && win32.resolve(path).startsWith("\\\\");

/** The text of a file, or null when there is none. A file that is there but cannot be read fails. */
export function readFileIfThere(path: string): string | null {
  try {
    return readFileSync(path, "utf8");
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
}

const HELD_LIMIT_MS = 1000;
const HELD_PAUSE_MS = 10;

const pause = (ms: number) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

/**
 * Windows replaces no file that is open, and virus scanners and indexers open each new one for some
 * milliseconds.
 */
function renameOver(from: string, to: string): void {
  const deadline = performance.now() + HELD_LIMIT_MS;
  for (;;) {
    try {
      renameSync(from, to);
      return;
    } catch (error) {
      if (process.platform !== "win32" || performance.now() > deadline) throw error;
      pause(HELD_PAUSE_MS);
    }
  }
}

/**
 * Writes a whole file so that readers, and the next start after a power cut, find either the old
 * content or the new one, never a part. A file that was there keeps its permissions.
 */
export function replaceFile(path: string, text: string): void {
  // With the file's own name in it, this one could get too long.
  const neighbour = join(dirname(path), `.${randomBytes(8).toString("hex")}.tmp`);
  try {
    const replaced = statSync(path, { throwIfNoEntry: false });
    writeFileSync(neighbour, text, { flush: true });
    if (replaced) chmodSync(neighbour, replaced.mode);
    renameOver(neighbour, path);
  } catch (error) {
    rmSync(neighbour, { force: true });
    throw error;
  }
}

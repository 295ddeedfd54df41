import { randomBytes } from "node:crypto";
import { chmodSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { dirname, join, win32 } from "node:path";
import { setTimeout as wait } from "node:timers/promises";

/** Windows signs in to the computer that such a path names as soon as it is looked at. */
export const isOnAnotherComputer = (path: string, platform: NodeJS.Platform = process.platform) =>
  platform === "win32" && win32.resolve(path).startsWith("\\\\");

const HELD_LIMIT_MS = 1000;
const HELD_PAUSE_MS = 10;

const HELD = ["EPERM", "EACCES", "EBUSY"];

/**
 * Windows refuses what another program keeps to itself. Whoever runs this waits at each `yield`, and then
 * it tries again.
 */
function* untilLetGo<Result>(act: () => Result): Generator<void, Result> {
  const deadline = performance.now() + HELD_LIMIT_MS;
  for (;;) {
    try {
      return act();
    } catch (error) {
      const isHeld = HELD.includes((error as NodeJS.ErrnoException).code ?? "");
      if (process.platform !== "win32" || !isHeld || performance.now() > deadline) throw error;
    }
    yield;
  }
}

const pause = new Int32Array(new SharedArrayBuffer(4));

/**
 * Waits before anything else happens, for the few files that are the client's alone. Only virus
 * scanners and indexers open these, for some milliseconds after each change.
 */
function waitHere<Result>(work: Generator<void, Result>): Result {
  for (;;) {
    const { done, value } = work.next();
    if (done) return value;
    Atomics.wait(pause, 0, 0, HELD_PAUSE_MS);
  }
}

/** The text of a file, or null when there is none. A file that is there but cannot be read fails. */
export function readFileIfThere(path: string): string | null {
  try {
    return waitHere(untilLetGo(() => readFileSync(path, "utf8")));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
}

/** Writes beside the file and puts that in its place. */
function* replacing(path: string, content: string | Uint8Array): Generator<void, void> {
  // With the file's own name in it, this one could get too long.
  const neighbour = join(dirname(path), `.${randomBytes(8).toString("hex")}.tmp`);
  try {
    const replaced = statSync(path, { throwIfNoEntry: false });
    writeFileSync(neighbour, content, { flush: true });
    // In another computer's folder nobody may change permissions, but there all files have the same.
    if (replaced && replaced.mode !== statSync(neighbour).mode) chmodSync(neighbour, replaced.mode);
    yield* untilLetGo(() => renameSync(neighbour, path));
  } catch (error) {
    rmSync(neighbour, { force: true });
    throw error;
  }
}

/**
 * Writes a whole file so that readers, and the next start after a power cut, find either the old
 * content or the new one, never a part. A file that was there keeps its permissions.
 */
export async function replaceFile(path: string, content: string | Uint8Array): Promise<void> {
  for (const _held of replacing(path, content)) await wait(HELD_PAUSE_MS);
}

/** The same at once, for the client's own files. */
export const replaceOwnFile = (path: string, text: string): void => waitHere(replacing(path, text));

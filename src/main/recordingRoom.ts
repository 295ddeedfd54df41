import { randomBytes } from "node:crypto";
import { type FileHandle, open, rm, statfs } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { createQueue } from "./queue";

/** Some fifteen minutes of sound, which leaves the computer as soon as the service has it. */
const MOST_BYTES = 16_000_000;

/** A meeting may end before its room is written. */
const inTurn = createQueue();

/** A file that has lost its name at once, so that it ends with the client, also in a crash. */
let room: FileHandle | undefined;

async function leave() {
  const left = room;
  room = undefined;
  await left?.close();
}

/** Gives the room up to the recording, or to others when that has ended. */
export const leaveRecordingRoom = () => inTurn(leave);

/**
 * Holds some of the disk while a meeting is recorded. On one that others have filled to the last byte,
 * the page could not even store which parts of the meeting the service has.
 */
export const takeRecordingRoom = (folder: string) =>
  inTurn(async () => {
    await leave();
    const { bavail, bsize } = await statfs(folder);
    const bytes = Math.min(MOST_BYTES, Math.floor((bavail * bsize) / 2));
    // Some file systems store what repeats itself in less room.
    const filling = await promisify(randomBytes)(bytes);
    const path = join(folder, "recording-room");
    room = await open(path, "w");
    try {
      await rm(path);
      await room.writeFile(filling);
    } catch (error) {
      await leave();
      throw error;
    }
  });

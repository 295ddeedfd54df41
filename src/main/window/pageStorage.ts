import { session } from "electron";
import { isQuitting } from "../quit";

/** Each letter in a long text stores the whole of it anew; those of a moment share one writing. */
const GATHERING_MS = 250;

let gathering: NodeJS.Timeout | undefined;

/** Writes to the disk what pages have stored since the last time. */
export function writePageStorage(): void {
  if (!gathering) return;
  clearTimeout(gathering);
  gathering = undefined;
  session.defaultSession.flushStorageData();
}

/** The same a moment after a page has stored something. Chromium would take up to a minute. */
export function writePageStorageSoon(): void {
  gathering ??= setTimeout(writePageStorage, GATHERING_MS);
  if (isQuitting()) writePageStorage();
}

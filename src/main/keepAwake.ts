import { powerSaveBlocker } from "electron";

let blocker: number | undefined;

/** Whether the computer has to stay awake though nobody touches it. Its screen may still go dark. */
export function keepAwake(isNeeded: boolean): void {
  if (blocker !== undefined) powerSaveBlocker.stop(blocker);
  blocker = isNeeded ? powerSaveBlocker.start("prevent-app-suspension") : undefined;
}

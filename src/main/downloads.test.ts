import { EventEmitter } from "node:events";
import { dialog, type Session } from "electron";
import { beforeEach, expect, test, vi } from "vitest";
import { letFilesBeSaved } from "./downloads";

vi.mock("electron", () => ({ dialog: { showMessageBox: vi.fn() } }));

beforeEach(() => vi.clearAllMocks());

test.each([
  [["updated", "progressing"], ["done", "completed"], 0],
  [["updated", "progressing"], ["done", "cancelled"], 0],
  [["updated", "progressing"], ["done", "interrupted"], 1],
  [["updated", "interrupted"], ["done", "cancelled"], 1],
] as const)("a file that is %o and %o is complained about %i times", (first, last, times) => {
  const pages = new EventEmitter();
  letFilesBeSaved(pages as Session);
  const file = Object.assign(new EventEmitter(), {
    getFilename: () => "plan.pdf",
    setSaveDialogOptions: vi.fn(),
    cancel: vi.fn(),
  });
  pages.emit("will-download", {}, file);
  for (const [event, state] of [first, last]) file.emit(event, {}, state);
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(times);
});

import { mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { stat } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { dialog, shell } from "electron";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { isOnAnotherComputer } from "./files";
import { isShownWhenOpened, openPath } from "./openPath";

vi.mock("node:fs/promises", { spy: true });
vi.mock("electron", () => ({
  shell: { openPath: vi.fn(async () => ""), showItemInFolder: vi.fn() },
  dialog: { showMessageBox: vi.fn() },
}));

beforeEach(() => vi.clearAllMocks());

const documents = [
  ["win32", "C:\\Users\\ann\\q1.xlsx", true],
  ["win32", "C:\\tmp\\report.pdf. .", true],
  ["win32", "C:\\tmp\\script.vbs. .", false],
  ["win32", "C:\\tmp\\report.pdf.pif", false],
  ["win32", "C:\\tmp\\desk.cpl", false],
  ["win32", "C:\\src\\main.js", false],
  ["darwin", "/Users/ann/run.command", false],
  ["darwin", "/Users/ann/tool", false],
  ["linux", "/home/ann/Film.MP4", true],
  ["linux", "/home/ann/game.desktop", false],
] as const;
const folders = [
  ["darwin", "/Applications/Calculator.app/", false],
  ["darwin", "/Users/ann/项目", true],
  ["win32", "C:\\a.b", true],
] as const;
test("opening shows documents and folders, and starts no program", () => {
  for (const [platform, path, shown] of documents) {
    expect([path, isShownWhenOpened(path, false, platform)]).toEqual([path, shown]);
  }
  for (const [platform, path, shown] of folders) {
    expect([path, isShownWhenOpened(path, true, platform)]).toEqual([path, shown]);
  }
});

let folder = "";
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), "open-path-"));
  writeFileSync(join(folder, "notes.txt"), "");
  writeFileSync(join(folder, "game.desktop"), "");
  symlinkSync("game.desktop", join(folder, "report.pdf"));
});
afterAll(() => rmSync(folder, { recursive: true }));

test("a document opens with its program, and anything else is only shown", async () => {
  expect(await openPath("  ")).toEqual({ ok: false, error: "empty path" });
  expect(await openPath(undefined)).toEqual({ ok: false, error: "empty path" });
  expect(await openPath("/nowhere")).toMatchObject({ ok: false, error: /no such file/ });
  expect(await openPath(` ${folder}/notes.txt `)).toEqual({ ok: true });
  expect(shell.openPath).toHaveBeenCalledExactlyOnceWith(join(folder, "notes.txt"));

  const disguised = join(folder, "report.pdf");
  expect(await openPath(disguised)).toEqual({ ok: true });
  expect(shell.showItemInFolder).toHaveBeenCalledExactlyOnceWith(disguised);
  expect(shell.openPath).toHaveBeenCalledOnce();
});

test("another computer is only reached when the user wants it", async () => {
  const share = "\\\\server\\share\\plan.pdf";
  expect(isOnAnotherComputer("//server/share/x.pif", "win32")).toBe(true);
  expect(isOnAnotherComputer("C:\\plan.pdf", "win32")).toBe(false);

  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  vi.mocked(dialog.showMessageBox).mockResolvedValue({ response: 1, checkboxChecked: false });
  expect(await openPath(share)).toEqual({ ok: false, error: "declined" });
  expect(stat).not.toHaveBeenCalled();
});

import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { shell } from "electron";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { openLink } from "./links";
import { isProgram, openPath } from "./openPath";

vi.mock("electron", () => ({
  shell: {
    openExternal: vi.fn(async () => {}),
    openPath: vi.fn(async (path: string) => (path === "/nowhere" ? "No such file" : "")),
    showItemInFolder: vi.fn(),
  },
}));

beforeEach(() => vi.clearAllMocks());

test.each([
  ["https://zavik.example/a?b#c", "openExternal", "https://zavik.example/a?b#c"],
  ["mailto:ann@zavik.example", "openExternal", "mailto:ann@zavik.example"],
  ["http://localhost:5173/feed/abc", "openExternal", "http://localhost:5173/feed/abc"],
  ["http://localhost/Users", "openExternal", "http://localhost/Users"],
  ["http://localhost/home/100%", "openExternal", "http://localhost/home/100%"],
  ["http://localhost:5173/Users/ann/My%20File.pdf", "openPath", "/Users/ann/My File.pdf"],
  ["http://[::1]/users/x/y", "openPath", "/users/x/y"],
  ["file:///Users/ann/notes.txt", "openPath", "/Users/ann/notes.txt"],
] as const)("%s goes to the system", async (address, way, target) => {
  await openLink(address);
  expect(shell[way]).toHaveBeenCalledExactlyOnceWith(target);
  expect(shell[way === "openPath" ? "openExternal" : "openPath"]).not.toHaveBeenCalled();
});

test.each([
  "javascript:alert(1)",
  "file:///a%2Fb",
  "ms-settings:",
  "data:text/html,x",
  "/feed",
  "",
])("%j opens nothing", async (address) => {
  await openLink(address);
  expect(shell.openExternal).not.toHaveBeenCalled();
  expect(shell.openPath).not.toHaveBeenCalled();
});

let folder = "";
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), "open-path-"));
  mkdirSync(join(folder, "folder"));
  writeFileSync(join(folder, "tool"), "", { mode: 0o755 });
  writeFileSync(join(folder, "notes"), "", { mode: 0o644 });
  writeFileSync(join(folder, "game.desktop"), "");
  symlinkSync("game.desktop", join(folder, "report.pdf"));
});
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ["win32", "C:\\Users\\ann\\q1.xlsx", false],
  ["win32", "\\\\server\\share\\plan.docx", false],
  ["win32", "C:\\src\\main.ts", false],
  ["win32", "C:\\a.b\\notes", false],
  ["win32", "C:\\Windows\\System32\\CALC.EXE", true],
  ["win32", "\\\\server\\share\\setup.msi", true],
  ["win32", "C:\\tmp\\script.vbs. .", true],
  ["darwin", "/Applications/Calculator.app/", true],
  ["darwin", "/Users/ann/run.command", true],
  ["darwin", "/Users/ann/build.sh", false],
  ["darwin", "tool", true],
  ["darwin", "notes", false],
  ["darwin", "folder", false],
  ["linux", "/home/ann/Game.AppImage", true],
  ["linux", "/home/ann/install.run", true],
  ["linux", "tool", false],
] as const)("on %s opening %s starts a program: %s", async (platform, path, expected) => {
  vi.stubEnv("PATHEXT", ".COM;.EXE;.BAT;.CMD;.VBS");
  expect(await isProgram(/[\\/]/.test(path) ? path : join(folder, path), platform)).toBe(expected);
});

test("a path opens with its program, and a program is only shown", async () => {
  expect(await openPath("  ")).toEqual({ ok: false, error: "empty path" });
  expect(await openPath(undefined)).toEqual({ ok: false, error: "empty path" });
  expect(await openPath("/nowhere")).toEqual({ ok: false, error: "No such file" });
  expect(await openPath(` ${folder}/notes `)).toEqual({ ok: true });
  expect(shell.openPath).toHaveBeenLastCalledWith(join(folder, "notes"));

  vi.clearAllMocks();
  const disguised = join(folder, "report.pdf");
  expect(await openPath(disguised)).toEqual({ ok: true });
  expect(shell.showItemInFolder).toHaveBeenCalledExactlyOnceWith(disguised);
  expect(shell.openPath).not.toHaveBeenCalled();
});

import { spawn } from "node:child_process";
import { spawn as spawnBatch } from "cross-spawn";
import { afterEach, expect, test, vi } from "vitest";
import { builtInLine, placesOf } from "./programStart";

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test("a program is looked for in the folders of the search path, on Windows under several names", () => {
  expect(placesOf("git", "/own/bin::/usr/bin", "linux")).toEqual(["/own/bin/git", "/usr/bin/git"]);
  const folder = "C:\\Program Files\\nodejs\\";
  expect(placesOf("npx", `${folder};D:\\bin`, "win32")).toEqual([
    ...["com", "exe", "bat", "cmd"].map((ending) => `C:\\Program Files\\nodejs\\npx.${ending}`),
    ...["com", "exe", "bat", "cmd"].map((ending) => `D:\\bin\\npx.${ending}`),
  ]);
  expect(placesOf("NPX.CMD", folder, "win32")).toEqual(["C:\\Program Files\\nodejs\\NPX.CMD"]);
  expect(placesOf("python3.11", "D:\\bin", "win32")).toContain("D:\\bin\\python3.11.exe");
});

test("what is built into Windows' shell gets options as they are, and no second command", () => {
  const line = builtInLine("rmdir", ["/s", "/q", "C:\\a b", 'x"&calc', "y&calc"]);
  expect(line).toBe('"rmdir /s /q "C:\\a b" "x""&calc" "y&calc""');
  expect(builtInLine("echo", ["%CMDCMDLINE:~-1%&calc"])).toBe(
    '"echo "%%cd:~,%CMDCMDLINE:~-1%%cd:~,%&calc""',
  );
  expect(() => builtInLine("echo", ["a\r\ncalc"])).toThrow("line breaks");
});

test("on Windows a command is an installed program, whatever lies where it is to work", async () => {
  const installed = ["git.exe", "npx.cmd"].map((file) => `C:\\installed\\${file}`);
  vi.spyOn(process, "platform", "get").mockReturnValue("win32");
  vi.stubEnv("comspec", "C:\\Windows\\cmd.exe");
  vi.stubEnv("NoDefaultCurrentDirectoryInExePath", undefined);
  vi.resetModules();
  vi.doMock("node:fs", () => ({
    constants: {},
    accessSync(path: string) {
      if (!installed.includes(path)) throw new Error("ENOENT");
    },
  }));
  const { startOf } = await import("./programStart");
  // Where neither place has the program, Node looks in the working folder, unless this is set.
  expect(process.env.NoDefaultCurrentDirectoryInExePath).toBe("1");

  const env = { PATH: "D:\\other", Path: "C:\\installed", ANSWER: "42" };
  const cases = [
    ["git", spawn, "C:\\installed\\git.exe"],
    ["npx", spawnBatch, "C:\\installed\\npx.cmd"],
    ["missing", spawn, "missing"],
    ["dir", spawn, "C:\\Windows\\cmd.exe"],
    [".\\gradlew", spawnBatch, ".\\gradlew"],
    ["D:/tools/a.exe", spawn, "D:/tools/a.exe"],
  ] as const;
  for (const [command, starter, program] of cases) {
    const start = startOf(command, ["a b"], { cwd: "C:\\repository", env });
    expect([command, start.program, start.spawn === starter]).toEqual([command, program, true]);
    expect(start.options).toMatchObject({ cwd: "C:\\repository", detached: false });
    expect(start.options.env).toEqual({
      Path: "C:\\installed",
      ANSWER: "42",
      NoDefaultCurrentDirectoryInExePath: "1",
    });
  }

  // There the shell would work in Windows' own folder.
  const share = "\\\\server\\home\\ann";
  expect(startOf("git", [], { cwd: share, env }).options.cwd).toBe(share);
  for (const command of ["npx", "dir"]) {
    expect(() => startOf(command, [], { cwd: share, env })).toThrow("drive letter");
  }
});

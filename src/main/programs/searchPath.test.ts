import { mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { resolveBinaryInPath } from "./installedPrograms";
import { completeSearchPath, terminalEnvironment } from "./searchPath";

test("programs are found where the login shell and usual installers have them", async () => {
  const folder = mkdtempSync(join(tmpdir(), "shell-"));
  const install = (name: string, script: string) => {
    const path = join(folder, name);
    writeFileSync(path, `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    return path;
  };
  const program = install("own-program", "");
  const shell = install(
    "shell",
    `echo Welcome; PATH=${folder}:/usr/bin:/bin KEY='a=b\nc'; export KEY; eval "$4"`,
  );
  vi.stubEnv("SHELL", shell);
  vi.stubEnv("PATH", "/usr/bin:/bin:/only/here");
  completeSearchPath();
  expect(await resolveBinaryInPath("own-program")).toBe(program);
  const path = process.env.PATH ?? "";
  expect(path.startsWith(`/only/here:${folder}:/usr/bin:/bin:/`)).toBe(true);
  expect(path).toContain(join(".local", "bin"));
  expect(await terminalEnvironment()).toMatchObject({ KEY: "a=b\nc", SHELL: shell, PATH: path });
  expect(process.env).not.toHaveProperty("KEY");

  vi.stubEnv("SHELL", install("broken-shell", "echo Welcome"));
  completeSearchPath();
  await terminalEnvironment();
  expect(process.env.PATH).toBe(path);
});

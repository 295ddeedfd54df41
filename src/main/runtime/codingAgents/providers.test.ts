import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { expect, test } from "vitest";
import { installAgent } from "../../../../dev/testing/agents";
import { installTestDesktop } from "../../../../dev/testing/desktop";
import { detectCliProviders, setLocalCliProviderEnabled } from "./providers";

const { userDataFolder } = installTestDesktop();
const programs = process.env.PATH ?? "";
const configFile = join(userDataFolder, "zavik.desktop.localCli.json");

test("an agent counts as available when it tells its version", async () => {
  const projects = join(userDataFolder, "projects");
  mkdirSync(join(projects, "claude"), { recursive: true });
  process.env.PATH = projects + delimiter + programs;
  installAgent("claude", "console.error(args + ' 2.1 \\nMore'); process.exit()");
  installAgent("codex", "setInterval(() => {}, 1000)");
  setLocalCliProviderEnabled("codex", false);
  const missing = { path: null, version: null, available: false, enabled: true };
  expect(await detectCliProviders()).toEqual({
    claude: {
      provider: "claude",
      command: "claude",
      path: join(programs, "claude"),
      version: "--version 2.1",
      available: true,
      enabled: true,
    },
    codex: expect.objectContaining({ version: null, available: false, enabled: false }),
    cursor: { provider: "cursor", command: "cursor-agent", ...missing },
  });
  expect(readFileSync(configFile, "utf8")).toBe('{\n  "enabled": {\n    "codex": false\n  }\n}\n');
});

test("a configuration that cannot be read is left as it is", async () => {
  writeFileSync(configFile, "{ broken");
  expect(() => setLocalCliProviderEnabled("claude", true)).toThrow("JSON");
  await expect(detectCliProviders()).rejects.toThrow("JSON");
  expect(readFileSync(configFile, "utf8")).toBe("{ broken");
});

import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { installAgent } from "../../../../dev/testing/agents";
import { startTestComputer } from "../../../../dev/testing/computer";
import { installCliPlugin, openCliPluginAuthentication } from "./setup";
import {
  getCliPluginCapabilities,
  listCliPlugins,
  parseAuthReady,
  watchCliPlugins,
} from "./status";
import { terminalCommand } from "./terminal";

const { userDataFolder, run } = await startTestComputer();
const workdir = join(userDataFolder, "plugin-workdirs", "wecom");

/** Plays a signed-in `wecom-cli` that does something when an agent runs it. */
function installWecom(script: string) {
  installAgent("wecom-work", script);
  // It is asked about itself before every run, so that answer has to be quick.
  const program = `#!/bin/sh
    case $1 in
      --version) echo " 1.4.0 "; echo "for Linux" ;;
      auth) echo '{"authenticated": true}' ;;
      *) exec wecom-work "$@" ;;
    esac`;
  writeFileSync(join(process.env.PATH ?? "", "wecom-cli"), program, { mode: 0o755 });
}

const runWecom = (args: unknown, call: object = {}) =>
  run({
    tool: "desktop_cli_plugin_run",
    args: { pluginSlug: "wecom", agentId: "helper", args },
    ...call,
  });

test("what is found of a plugin is told and noted", async () => {
  const statePath = join(userDataFolder, "zavik.desktop.cliPlugins.json");
  const noted = () => JSON.parse(readFileSync(statePath, "utf8")).plugins.wecom;
  const missing = { slug: "wecom", version: null, readiness: "not_installed" };
  expect(await listCliPlugins()).toEqual([missing]);
  expect(noted()).toMatchObject({ slug: "wecom", version: null });
  expect(await runWecom(["doc"])).toBe("Error: CLI plugin is not ready (not_installed)");

  writeFileSync(statePath, "{broken");
  installWecom("");
  expect(await listCliPlugins()).toEqual([{ slug: "wecom", version: "1.4.0", readiness: "ready" }]);
  const note = noted();
  expect(note).toMatchObject({ version: "1.4.0", probedAt: expect.stringMatching(/Z$/) });
  await listCliPlugins();
  expect(noted()).toEqual(note);

  installAgent("wecom-cli", 'console.log("ready"); process.exit(1)');
  const broken = { slug: "wecom", version: null, readiness: "not_authenticated" };
  expect(await listCliPlugins()).toEqual([broken]);
  expect(await runWecom(["doc"])).toBe("Error: CLI plugin is not ready (not_authenticated)");
});

test("agents are told what was found last, and soon of a sign-in", async () => {
  const clock = vi.spyOn(performance, "now").mockReturnValue(1_000_000);
  const readiness = async () => (await getCliPluginCapabilities())[0]?.readiness;
  installAgent("wecom-cli", "process.exit(1)");
  await listCliPlugins();
  installWecom("");
  clock.mockReturnValue(9_000_000);
  expect(await readiness()).toBe("not_authenticated");
  watchCliPlugins();
  expect(await readiness()).toBe("ready");
  installAgent("wecom-cli", "process.exit(1)");
  clock.mockReturnValue(9_014_999);
  expect(await readiness()).toBe("ready");
  clock.mockReturnValue(9_015_000);
  expect(await readiness()).toBe("not_authenticated");
  clock.mockRestore();
});

test("a plugin that never answers counts as not signed in", async () => {
  const said = join(userDataFolder, "said");
  const note = `require("node:fs").appendFileSync(${JSON.stringify(said)}, "ready ")`;
  installAgent("wecom-cli", `console.log("ready"); ${note}; setInterval(() => {}, 1000)`);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const listed = listCliPlugins();
  await expect.poll(() => readFileSync(said, "utf8")).toBe("ready ready ");
  vi.advanceTimersByTime(8_000);
  vi.useRealTimers();
  expect(await listed).toMatchObject([{ version: null, readiness: "not_authenticated" }]);
});

test.each([
  ["Authenticated", true],
  ["not authenticated", false],
  ["", false],
  ['{"authenticated": true, "error": "expired"}', false],
  ['{"logged_in": true, "error": null}', true],
  ['{"loggedIn": false, "authenticated": true, "status": "ready"}', false],
  ['{"status": "Logged_In"}', true],
  ['{"status": "expired"}', false],
  ['[{"status": "ready"}]', false],
  ['"ready"', false],
])("the sign-in status %s means signed in: %s", (output, ready) => {
  expect(parseAuthReady(output)).toBe(ready);
});

test("a plugin gets its arguments as they are and works in a folder of its own", async () => {
  installWecom("console.log(JSON.stringify(args), process.cwd()); process.exit(3)");
  const args = ["doc", "$(id); 'a' \"b\"", "--tokens=x", "../../..", 5];
  const told = `exitCode: 3\n\nstdout:\n${JSON.stringify(args.map(String))} ${workdir}\n`;
  expect(await runWecom(args)).toBe(told);
  // A program that it leaves there under its own name is never taken for it.
  writeFileSync(join(workdir, "wecom-cli"), "#!/bin/sh\necho hijacked\n", { mode: 0o755 });
  const path = process.env.PATH;
  process.env.PATH = `.:${path}`;
  expect(await runWecom(args)).toBe(told);
  process.env.PATH = path;

  const lines = readFileSync(join(userDataFolder, "desktop-local-audit.jsonl"), "utf8");
  expect(JSON.parse(lines.split("\n")[0] ?? "")).toMatchObject({
    kind: "cli_plugin_run",
    tool: "desktop_cli_plugin_run",
    approved: "auto",
    summary: "CLI plugin: wecom",
  });
});

test("a plugin's sudden end and its endless output are answers", async () => {
  installWecom(
    'process.stdout.write("x".repeat(100_000), () => process.kill(process.pid, "SIGKILL"))',
  );
  expect(await runWecom(["doc"])).toBe(
    `exitCode: 1\noutputTruncated: true\n\nstdout:\n${"x".repeat(65_536)}`,
  );
});

test("agents cannot sign in, install, hand over credentials or reach a shell", async () => {
  installWecom(`require("node:fs").writeFileSync("ran", "")`);
  const argv = "CLI plugin argv";
  const setup = "install/auth argv is forbidden for desktop_cli_plugin_run";
  for (const [args, error] of [
    [[], `${argv} must not be empty`],
    ["doc", `${argv} must not be empty`],
    [["doc", " "], `${argv} contains an empty token`],
    [["doc", "/bin/BASH"], "unsafe argv interpreter: bash"],
    [["doc", "-c"], "unsafe argv flag: -c"],
    [["doc", "--token=abc"], `${argv} must not include token-like arguments`],
    [["doc", "-API-KEY", "abc"], `${argv} must not include token-like arguments`],
    [["auth", "show", "--status"], setup],
    [["--json", "install"], setup],
    [["npm", "install", "-g", "@wecom/cli", "more"], setup],
  ] as const) {
    expect(await runWecom(args)).toBe(`Error: ${error}`);
  }
  const nowhere = { pluginSlug: "constructor", agentId: "helper", args: ["doc"] };
  expect(await runWecom([], { args: nowhere })).toBe("Error: Unknown CLI plugin: constructor");
  expect(await runWecom([], { args: { pluginSlug: "wecom" } })).toBe("Error: agentId is required");
  expect(await runWecom(["doc"], { sessionId: " " })).toBe("Error: sessionId is required");
  expect(readdirSync(workdir)).not.toContain("ran");
});

test("installing runs the one command that the user could run as well", async () => {
  const command = "npm install -g @wecom/cli";
  expect(await installCliPlugin("wecom")).toEqual({
    ok: false,
    error: "install command failed",
    command,
  });
  installAgent("npm", `process.exit(args.join(" ") === "install -g @wecom/cli" ? 0 : 1)`);
  expect(await installCliPlugin("wecom")).toEqual({ ok: true, command });
  await expect(installCliPlugin("slack")).rejects.toThrow("Unknown CLI plugin: slack");
});

test("a terminal opens with the sign-in, each word as it is", () => {
  const command: [string, string] = ["/opt/it's/wecom-cli", "auth"];
  expect(terminalCommand(command, "linux")).toEqual(["x-terminal-emulator", "-e", ...command]);
  expect(terminalCommand(command, "darwin")).toEqual([
    "osascript",
    "-e",
    `tell application "Terminal" to do script "'/opt/it'\\\\''s/wecom-cli' 'auth'"`,
  ]);
  expect(terminalCommand(["D:\\Tools (x86)\\wecom-cli.cmd", "auth"], "win32")).toEqual(
    "cmd.exe /c start cmd.exe /k wecom-cli.cmd auth".split(" "),
  );
});

test.runIf(process.platform === "linux")("the user signs in in a terminal", async () => {
  installWecom("");
  await expect(openCliPluginAuthentication("wecom")).rejects.toThrow(
    /terminal.*wecom-cli auth init/,
  );
  const opened = join(userDataFolder, "opened.json");
  installAgent(
    "x-terminal-emulator",
    `require("node:fs").writeFileSync(${JSON.stringify(opened)}, JSON.stringify(args))`,
  );
  await openCliPluginAuthentication("wecom", "manual");
  const args = () => JSON.parse(readFileSync(opened, "utf8"));
  const wecom = expect.stringMatching(/^\/.*\/wecom-cli$/);
  await expect.poll(args).toEqual(["-e", wecom, "auth", "init", "--manual"]);
  await expect(openCliPluginAuthentication("wecom", "sms" as "qr")).rejects.toThrow(
    "Unknown CLI authentication method",
  );

  vi.stubGlobal("process", { ...process, platform: "darwin" });
  installAgent("osascript", "process.exit(args.length === 2 ? 0 : 2)");
  await openCliPluginAuthentication("wecom");
  installAgent("osascript", "process.exit(1)");
  await expect(openCliPluginAuthentication("wecom")).rejects.toThrow(/terminal/);
  vi.unstubAllGlobals();
});

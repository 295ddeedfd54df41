import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { startTestComputer } from "../../../../dev/testing/computer";
import { hurryClock } from "../../../../dev/testing/processes";
import { completeSearchPath } from "../../programs/searchPath";
import { resolveApproval } from "../localExecutor";
import { setSessionPermissionMode } from "../permissions/permissions";
import {
  callTool,
  getDesktopMcpStatus,
  listDesktopMcpTools,
  reloadDesktopMcpHost,
  startMcpServers,
  stopDesktopMcpHost,
} from "./stdioMcpHost";

const warnings: unknown[][] = [];
vi.spyOn(console, "warn").mockImplementation((...texts) => void warnings.push(texts));

const { userDataFolder, workspace, run, nextQuestion } = await startTestComputer();
const configPath = join(userDataFolder, "zavik.desktop.mcp.json");
const program = resolve("dev/testing/mcpServer.mjs");

/** The folder's name on the command line tells our servers from all other processes. */
const server = (...ways: string[]) => ({
  command: "node",
  args: [program, ...ways, userDataFolder],
});

function configure(mcpServers: object) {
  writeFileSync(configPath, `\uFEFF${JSON.stringify({ mcpServers })}`);
  return startMcpServers();
}

const serverProcesses = () =>
  execFileSync("ps", ["-A", "-o", "args="], { encoding: "utf8" })
    .split("\n")
    .filter((line) => line.includes(userDataFolder));

const call = (name: string, args: object = {}) =>
  run({ tool: `desktop_mcp_${name}`, args, preApproved: true });

beforeEach(() => setSessionPermissionMode("ses01", "auto"));

test("good servers answer under odd names beside broken ones, of which nothing is left", async () => {
  process.env.HOST_KEY = "host's own";
  process.env.SSL_CERT_FILE = "/ca.pem";
  delete process.env.https_proxy;
  const shell = join(userDataFolder, "shell");
  const script = `#!/bin/sh\nexport https_proxy=http://proxy:8080; eval "$4"`;
  writeFileSync(shell, script, { mode: 0o755 });
  process.env.SHELL = shell;
  completeSearchPath();
  await configure({
    "my server!": { ...server("talkative"), env: { KEY: "given", NUMBER: 5 }, cwd: workspace },
    missing: { command: "no-such-program" },
    keyless: { command: "sh", args: ["-c", "echo started; echo 'No KEY: sk-1' >&2; exit 1"] },
    homeless: { ...server(), cwd: "/no/such/folder" },
    listless: server("listless"),
    nameless: server("nameless"),
    "a b": server("silent"),
    a_b: server(),
    企业: server(),
    remote: { ...server(), url: null },
    idle: { command: " " },
  });
  const failed = { status: "error", toolCount: 0 };
  const skipped = { status: "disconnected", toolCount: 0 };
  await expect.poll(getDesktopMcpStatus).toEqual({
    configPath,
    ready: true,
    servers: [
      { id: "my_server", status: "connected", toolCount: 9 },
      { id: "missing", ...failed, error: "spawn no-such-program ENOENT" },
      { id: "keyless", ...failed, error: "No KEY: sk-1" },
      { id: "homeless", ...failed, error: "The server's folder is missing: /no/such/folder" },
      { id: "listless", ...failed, error: "MCP error -32603: no list today" },
      { id: "nameless", ...failed, error: "MCP tool name is required" },
      { id: "a_b", status: "connected", toolCount: 9 },
      { id: "企业", ...skipped, unused: "name" },
      { id: "remote", ...skipped, unused: "address" },
      { id: "idle", ...skipped, unused: "command" },
    ],
  });
  expect(JSON.stringify(warnings)).not.toContain("sk-1");
  expect(serverProcesses()).toHaveLength(2);

  const tools = listDesktopMcpTools();
  expect(tools[1]).toEqual({
    name: "desktop_mcp_my_server__查 找__all/$(id)",
    description: "MCP tool  查 找__all/$(id)  (my_server)",
    parameters: { type: "object", properties: {} },
  });
  expect(tools[8]).toMatchObject({
    name: "desktop_mcp_my_server__store",
    description: "Keeps it",
    parameters: { properties: { output: { type: "string" } } },
  });
  const hostile = { path: "../$(id)", "a b": ["'\"\n", null] };
  expect(await call("my_server__echo", hostile)).toBe(JSON.stringify(hostile));
  expect(await call("my_server__查 找__all/$(id)")).toBe("found");
  const names = ["KEY", "NUMBER", "HOST_KEY", "https_proxy", "SSL_CERT_FILE"];
  expect(await call("my_server__surroundings", { names })).toBe(
    `${workspace},given,,,http://proxy:8080,/ca.pem`,
  );
  expect(await call("a_b__surroundings", { names: [] })).toBe(homedir());
  expect(await call("my_server__progress")).toBe("asked");
  expect(await call("my_server__fail")).toBe("Error: MCP error -32603: not today");
  expect(await call("missing__echo")).toBe("Error: MCP server not connected: missing");
});

test.each([
  ['{"mcpServers": {"a": {"env": {"KEY": "sk-1"', "Invalid JSON in"],
  ['{"mcpServers": []}', "Invalid desktop MCP config shape in"],
])("the configuration %s leaves the running servers alone", async (text, error) => {
  await configure({ db: server() });
  const pid = await call("db__pid");
  writeFileSync(configPath, text);
  await expect(startMcpServers()).rejects.toThrow(new Error(`${error} ${configPath}`));
  expect(await call("db__pid")).toBe(pid);
});

test("only servers whose configuration has changed, or that have ended, start anew", async () => {
  await configure({ same: server(), other: server(), old: server() });
  const pids = () => Promise.all([call("same__pid"), call("other__pid")]);
  const [same, other] = await pids();
  const call1 = (name: string) => callTool(name, {}, new AbortController().signal);
  const running = call1("desktop_mcp_same__wait");
  const cutOff = expect(call1("desktop_mcp_other__wait")).rejects.toThrow("Connection closed");
  await configure({ same: server(), other: { ...server(), env: { KEY: "new" } } });
  await cutOff;
  expect(await running).toBe("done");
  const [sameAfter, otherAfter] = await pids();
  expect(sameAfter).toBe(same);
  expect(otherAfter).not.toBe(other);
  expect(serverProcesses()).toHaveLength(2);

  process.kill(Number(same));
  await expect.poll(() => getDesktopMcpStatus().servers[0]?.status).toBe("disconnected");
  expect(listDesktopMcpTools()).toHaveLength(9);
  await startMcpServers();
  expect(await pids()).toEqual([expect.stringMatching(/^\d+$/), otherAfter]);
});

test("a server that says nothing, or no end of it, holds up no other", async () => {
  const started = configure({ silent: server("silent"), endless: server("endless"), db: server() });
  await expect.poll(() => getDesktopMcpStatus().ready).toBe(true);
  expect(await call("db__echo")).toBe("{}");
  expect(getDesktopMcpStatus().servers[0]?.status).toBe("starting");
  const clock = hurryClock();
  await stopDesktopMcpHost();
  clock.mockRestore();
  expect(await started).toMatchObject({ ready: false, servers: [] });
});

test("a reload by the user starts all servers anew, even one that no longer answers", async () => {
  await configure({ stuck: server(), db: server() });
  const [stuck, pid] = await Promise.all([call("stuck__pid"), call("db__pid")]);
  process.kill(Number(stuck), "SIGSTOP");
  const clock = hurryClock();
  await reloadDesktopMcpHost();
  clock.mockRestore();
  expect(await call("stuck__pid")).not.toBe(stuck);
  expect(await call("db__pid")).not.toBe(pid);
});

test("servers can clean up before they end, and what refuses to end is killed", async () => {
  const stubborn = {
    command: "sh",
    args: ["-c", `node "$0" "$@"; true`, ...server("stubborn").args],
  };
  await configure({ tidy: { ...server("tidy"), cwd: workspace } });
  await stopDesktopMcpHost();
  expect(existsSync(join(workspace, "tidied"))).toBe(true);

  expect(await configure({ stubborn })).toMatchObject({ ready: true });
  const clock = hurryClock();
  await stopDesktopMcpHost();
  clock.mockRestore();
  expect(serverProcesses()).toEqual([]);
});

test("a server that floods the host is ended, and starts anew with the next call", async () => {
  await configure({ db: server(), other: server() });
  expect(await call("db__flood")).toBe("Error: MCP error -32000: Connection closed");
  expect(await call("other__echo")).toBe("{}");
  await expect.poll(serverProcesses).toHaveLength(1);
  expect(await call("db__echo")).toBe("{}");
});

test("the user is asked by mode and by what the tool is called", async () => {
  await configure({ db: server() });
  const tool = "desktop_mcp_db__store";
  const failedTool = "desktop_mcp_db__fail";
  const summary = `MCP call: ${tool}`;
  const refused = run({ tool, args: {} });
  const question = await nextQuestion();
  expect(question).toMatchObject({ sessionId: "ses01", kind: "mcp_call", tool, summary });
  await resolveApproval({ ...question, approved: false });
  expect(await refused).toBe("用户拒绝了本机 MCP 调用 / User rejected local MCP tool call");

  setSessionPermissionMode("ses01", "normal");
  const failing = run({ tool: failedTool, args: {} });
  await resolveApproval({ ...(await nextQuestion()), approved: true });
  expect(await failing).toBe("Error: MCP error -32603: not today");
  expect(await run({ tool, args: { a: 1 }, preApproved: true })).toBe('stored {"a":1}');

  const log = () => readFileSync(join(userDataFolder, "desktop-local-audit.jsonl"), "utf8");
  const lines = () =>
    log()
      .trimEnd()
      .split("\n")
      .slice(-3)
      .map((line) => JSON.parse(line));
  const kind = "mcp_call";
  await expect.poll(lines).toMatchObject([
    { kind, tool, approved: false, summary },
    {
      kind,
      tool: failedTool,
      approved: true,
      summary: `MCP call failed: ${failedTool} (MCP error -32603: not today)`,
    },
    { kind, tool, approved: true, summary },
  ]);
});

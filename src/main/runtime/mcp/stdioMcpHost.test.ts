import { execFileSync } from "node:child_process";
import { readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { startTestComputer } from "../../../../dev/testing/computer";
import { hurryClock } from "../../../../dev/testing/processes";
import { resolveApproval } from "../localExecutor";
import { setSessionPermissionMode } from "../permissions";
import {
  callTool,
  getDesktopMcpStatus,
  listDesktopMcpTools,
  reloadDesktopMcpHost,
  stopDesktopMcpHost,
} from "./stdioMcpHost";

vi.spyOn(console, "warn").mockImplementation(() => {});

const { userDataFolder, workspace, run, nextQuestion } = await startTestComputer();
const configPath = join(userDataFolder, "zavik.desktop.mcp.json");
const program = resolve("dev/testing/mcpServer.mjs");

/** The folder's name on the command line tells our servers from all other processes. */
const server = (...ways: string[]) => ({
  command: "node",
  args: [program, ...ways, userDataFolder],
});

function configure(mcpServers: object) {
  writeFileSync(configPath, JSON.stringify({ mcpServers }));
  return reloadDesktopMcpHost();
}

const serverProcesses = () =>
  execFileSync("ps", ["-A", "-o", "args="], { encoding: "utf8" })
    .split("\n")
    .filter((line) => line.includes(userDataFolder));

const call = (name: string, args: object = {}) => run({ tool: `desktop_mcp_${name}`, args });

beforeEach(() => setSessionPermissionMode("ses01", "auto"));

test("good servers answer under odd names beside broken ones, of which nothing is left", async () => {
  process.env.HOST_KEY = "host's own";
  const status = await configure({
    "my server!": { ...server("talkative"), env: { KEY: "given", NUMBER: 5 }, cwd: workspace },
    missing: { command: "no-such-program" },
    ends: { command: "false" },
    listless: server("listless"),
    nameless: server("nameless"),
    "a b": server(),
    a_b: server(),
    "!!!": server(),
    remote: { ...server(), url: null },
    idle: { command: " " },
  });
  const failed = { status: "error", toolCount: 0 };
  expect(status).toEqual({
    configPath,
    ready: true,
    servers: [
      { id: "my_server", status: "connected", toolCount: 8 },
      { id: "missing", ...failed, error: "spawn no-such-program ENOENT" },
      { id: "ends", ...failed, error: "MCP error -32000: Connection closed" },
      { id: "listless", ...failed, error: "MCP error -32603: no list today" },
      { id: "nameless", ...failed, error: "MCP tool name is required" },
      { id: "a_b", status: "connected", toolCount: 8 },
    ],
  });
  expect(getDesktopMcpStatus().servers.map(({ id }) => id)).toEqual(["my_server", "a_b"]);
  expect(serverProcesses()).toHaveLength(2);

  const tools = listDesktopMcpTools();
  expect(tools[1]).toEqual({
    name: "desktop_mcp_my_server__查 找__all/$(id)",
    description: "MCP tool  查 找__all/$(id)  (my_server)",
    parameters: { type: "object", properties: {} },
  });
  expect(tools[7]).toMatchObject({
    name: "desktop_mcp_my_server__store",
    description: "Keeps it",
    parameters: { properties: { output: { type: "string" } } },
  });
  const hostile = { path: "../$(id)", "a b": ["'\"\n", null] };
  expect(await call("my_server__echo", hostile)).toBe(JSON.stringify(hostile));
  expect(await call("my_server__查 找__all/$(id)")).toBe("found");
  expect(await call("my_server__surroundings", { names: ["KEY", "NUMBER", "HOST_KEY"] })).toBe(
    `${workspace},given,,`,
  );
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
  await expect(reloadDesktopMcpHost()).rejects.toThrow(new Error(`${error} ${configPath}`));
  expect(await call("db__pid")).toBe(pid);
});

test("reloads wait for running calls and share the next one; calls wait for reloads", async () => {
  await configure({ db: server() });
  const pid = await call("db__pid");
  const running = callTool("desktop_mcp_db__wait", {}, new AbortController().signal);
  const first = reloadDesktopMcpHost();
  await Promise.resolve();
  const second = reloadDesktopMcpHost();
  expect(reloadDesktopMcpHost()).toBe(second);
  expect(await running).toBe("done");
  await first;
  const stop = stopDesktopMcpHost();
  const third = reloadDesktopMcpHost();
  await stop;
  expect(listDesktopMcpTools()).toEqual([]);
  const newPid = await call("db__pid");
  expect(newPid).toMatch(/^\d+$/);
  expect(newPid).not.toBe(pid);
  await third;
  expect(serverProcesses()).toHaveLength(1);
});

test("a stop ends servers that refuse to end, with what they have started", async () => {
  const stubborn = {
    command: "sh",
    args: ["-c", `node "$0" "$@"; true`, ...server("stubborn").args],
  };
  expect(await configure({ stubborn })).toMatchObject({ ready: true });
  const clock = hurryClock();
  await stopDesktopMcpHost();
  clock.mockRestore();
  expect(serverProcesses()).toEqual([]);
});

test("a server that floods the host is ended, and the others go on", async () => {
  await configure({ db: server(), other: server() });
  expect(await call("db__flood")).toBe("Error: MCP error -32000: Connection closed");
  expect(await call("db__echo")).toBe("Error: Not connected");
  expect(await call("other__echo")).toBe("{}");
  await expect.poll(serverProcesses).toHaveLength(1);
});

test("the user is asked by mode and by what the tool seems to do, also during a reload", async () => {
  await configure({ db: server() });
  const tool = "desktop_mcp_db__store";
  const summary = `MCP call: ${tool}`;
  const reload = reloadDesktopMcpHost();
  const refused = call("db__store");
  const question = await nextQuestion();
  expect(question).toMatchObject({ sessionId: "ses01", kind: "mcp_call", tool, summary });
  await resolveApproval({ ...question, approved: false });
  expect(await refused).toBe("用户拒绝了本机 MCP 调用 / User rejected local MCP tool call");
  await reload;

  setSessionPermissionMode("ses01", "normal");
  const failing = call("db__fail");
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
  const failedTool = "desktop_mcp_db__fail";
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

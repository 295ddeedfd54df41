import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { operations } from "@/bridge/contract";
import type { LocalCliEvent } from "@/bridge/localCli";
import { installAgent } from "../../../../dev/testing/agents";
import { startTestComputer } from "../../../../dev/testing/computer";
import { isAlive } from "../../../../dev/testing/processes";
import { giveUpRequests } from "../../network/netFetch";
import { endCalls } from "../calls/calls";
import { resolveApproval, setLocalExecutorAuth } from "../localExecutor";
import { setSessionPermissionMode } from "../permissions/permissions";
import { knownHostIdentity } from "../registration";
import { callService } from "../service";
import type { HostSignIn } from "../signIn";
import { heldSignIn } from "../signIn";

const computer = await startTestComputer();
const folder = mkdtempSync(join(tmpdir(), "zavik-project-"));

const shown = new Map<string, LocalCliEvent[]>();
computer.onPage(operations.localCli.onEvent, ({ runId, event }) => {
  shown.set(runId, [...(shown.get(runId) ?? []), event]);
});

const startTurn = (args: object) =>
  computer.invoke({
    tool: "local_cli.turn",
    sessionId: "ses02",
    args: { prompt: "Tidy up", cwd: folder, ...args },
  });

/** What the service was told of a turn, in the order in which it came. */
function toldOf(runId: string) {
  return computer
    .requests("/v1/desktop/executor/*")
    .map(({ body }) => body as { requestId?: string; events?: LocalCliEvent[]; text?: string })
    .filter(({ requestId }) => requestId === runId)
    .flatMap(({ events, text }): unknown[] => events ?? [text]);
}

test("Claude Code works in the chat's own folder, asks, and is heard in order", async () => {
  mkdirSync(join(folder, ".zavik/local-cli"), { recursive: true });
  writeFileSync(join(folder, "own.md"), "mine");
  symlinkSync("../../own.md", join(folder, ".zavik/local-cli/brief.md"));
  installAgent(
    "claude",
    `
    const { message } = await hear();
    say({ type: "system", subtype: "init", session_id: "c1" });
    const delta = (text) => ({ type: "content_block_delta", delta: { type: "text_delta", text } });
    for (const text of ["Hel", "lo"]) say({ type: "stream_event", event: delta(text) });
    const input = { command: "rm -rf build", run_in_background: true };
    const call = { type: "tool_use", id: "t1", name: "Bash", input };
    say({ type: "assistant", message: { content: [{ type: "text", text: "Hello" }, call] } });
    const request = { subtype: "can_use_tool", tool_name: "Bash", input };
    say({ type: "control_request", request_id: "r1", request });
    const { response } = await hear();
    const content = { prompt: message.content, cwd: process.cwd(), answer: response.response };
    say({ type: "user", message: { content: [{ type: "tool_result", tool_use_id: "t1", content }] } });
    say({ type: "result", subtype: "success", session_id: "c1" });`,
  );
  const runId = await startTurn({ provider: "claude" });
  const { requestId, ...question } = await computer.nextQuestion();
  expect(question).toEqual({
    sessionId: "ses02",
    kind: "shell_run",
    command: "rm -rf build",
    summary: "Claude: Bash — rm -rf build",
  });
  await resolveApproval({ requestId, approved: false });

  expect(await computer.resultOf(runId)).toEqual({ requestId: runId, ok: true, text: "lo" });
  const input = { command: "rm -rf build", run_in_background: true };
  const answer = { behavior: "deny", message: "Host denied this tool" };
  const events = [
    { type: "status", status: "init", cliSessionId: "c1" },
    { type: "text", content: "Hel" },
    { type: "text", content: "lo" },
    { type: "tool-use", callId: "t1", tool: "Bash", input },
    {
      type: "tool-result",
      callId: "t1",
      output: JSON.stringify({ prompt: "Tidy up", cwd: folder, answer }),
    },
    { type: "done", doneStatus: "completed", cliSessionId: "c1" },
  ];
  expect(shown.get(runId)).toEqual(events);
  expect(toldOf(runId)).toEqual([...events, "lo"]);
  expect(readFileSync(join(folder, ".zavik/local-cli/brief.md"), "utf8")).toBe("Tidy up");
  expect(readFileSync(join(folder, "own.md"), "utf8")).toBe("mine");
  expect(readFileSync(join(folder, ".zavik/.gitignore"), "utf8")).toBe("*\n");
});

/** Has Claude Code know these folders from earlier work in a terminal. */
function rememberProjects(projects: Record<string, object>) {
  const home = mkdtempSync(join(tmpdir(), "zavik-claude-"));
  writeFileSync(join(home, ".claude.json"), JSON.stringify({ projects }));
  vi.stubEnv("CLAUDE_CONFIG_DIR", home);
}

test("Claude Code starts no server that a folder brings, unless somebody has enabled it", async () => {
  installAgent(
    "claude",
    `
    const { disabledMcpjsonServers } = JSON.parse(args[args.indexOf("--settings") + 1]);
    say({ type: "error", message: disabledMcpjsonServers.join() });
    process.exit();`,
  );
  const cwd = mkdtempSync(join(folder, "servers-"));
  const server = { command: "node" };
  const mcpServers = { known: server, new: server, newer: server, above: server };
  writeFileSync(join(cwd, ".mcp.json"), JSON.stringify({ mcpServers }));
  mkdirSync(join(cwd, ".claude"));
  const enabled = JSON.stringify({ enabledMcpjsonServers: ["known"] });
  writeFileSync(join(cwd, ".claude/settings.local.json"), enabled);
  rememberProjects({ [folder]: { enabledMcpjsonServers: ["above"] } });
  const { text } = await computer.resultOf(await startTurn({ cwd }));
  vi.unstubAllEnvs();
  expect(text).toBe("Error: new,newer");
});

test.each([
  ["all", "trusted", "app", ".git"],
  ["all", "below a trusted one", "", "src"],
  ["user", "a repository below a trusted one", "", ".git"],
  ["user", "not trusted", "other", "src"],
])("Claude Code goes by %s settings in a folder that is %s", async (...example) => {
  const [sources, , trusted, content] = example;
  installAgent(
    "claude",
    `
    const at = args.indexOf("--setting-sources");
    say({ type: "error", message: at < 0 ? "all" : args[at + 1] });
    process.exit();`,
  );
  const parent = mkdtempSync(join(folder, "parent-"));
  const cwd = join(parent, "app");
  mkdirSync(join(cwd, content), { recursive: true });
  rememberProjects({
    [cwd]: { hasTrustDialogAccepted: false },
    [join(parent, trusted)]: { hasTrustDialogAccepted: true },
  });
  const { text } = await computer.resultOf(await startTurn({ cwd }));
  vi.unstubAllEnvs();
  expect(text).toBe(`Error: ${sources}`);
});

test("Codex trusts no repository that brings rules of what to run unasked", async () => {
  installAgent(
    "codex",
    `
    const { id } = await hear();
    say({ id, error: { message: args.find((arg) => arg.startsWith("projects=")) ?? "trusted" } });
    await hear();`,
  );
  const repository = mkdtempSync(join(folder, "repository-"));
  const cwd = join(repository, "src");
  for (const content of [".git", ".codex", "src"]) mkdirSync(join(repository, content));
  const startError = async () =>
    (await computer.resultOf(await startTurn({ provider: "codex", cwd }))).text;
  expect(await startError()).toBe("Error: trusted");
  mkdirSync(join(repository, ".codex/rules"));
  expect(await startError()).toContain(`"${repository}"={trust_level="untrusted"}`);
});

test("an answer arrives whole, and once, although replies get lost and the sign-in runs out", async () => {
  installAgent(
    "claude",
    `
    const tell = (text) => say({ type: "stream_event", event: { type: "text_delta", text } });
    tell("All ");
    say({ type: "control_request", request_id: "r1", request: { tool_name: "Bash" } });
    await hear(), await hear();
    for (const text of ["is ", "well"]) tell(text);
    say({ type: "result", session_id: "c3" });`,
  );
  const signIn = heldSignIn() as HostSignIn;
  const set = { boundHostId: knownHostIdentity()?.hostId, cliProvider: "claude", cliCwd: folder };
  await computer.dev({ patch: { record: "chatSession", id: "ses08", set } });
  const events = "/v1/desktop/executor/local-cli/events";
  await computer.dev({
    rules: ["after", "before", "after"].map((drop) => ({ path: events, drop })),
  });
  const turn = { name: "turn", path: "/v1/local-cli/sessions/ses08/turns" };
  await callService(signIn, { ...turn, body: { prompt: "Is all well?" } });

  const { requestId } = await computer.nextQuestion();
  const expired = new Promise<void>((resolve) => {
    computer.onPage(operations.onSessionExpired, () => resolve());
  });
  await computer.dev({ revoke: "access" });
  await resolveApproval({ requestId, approved: true });
  await expired;
  await computer.signIn();

  const chat = { name: "chat", path: "/v1/chat/sessions/ses08", method: "GET" } as const;
  const lastMessage = async () => JSON.parse(await callService(signIn, chat)).messages.at(-1);
  await expect.poll(lastMessage).toMatchObject({
    streamStatus: "done",
    metadata: { localCliParts: [{ type: "text", text: "All is well" }] },
  });
});

test("Cursor Agent is allowed what the user agrees to, and no prompt passes for an option", async () => {
  installAgent(
    "cursor-agent",
    `
    process.stderr.write(JSON.stringify(args));
    const piece = { type: "assistant", timestamp_ms: 1, message: { content: [{ type: "text", text: "Done" }] } };
    say(piece);
    say({ ...piece, timestamp_ms: undefined, model_call_id: "m1" });
    say({ type: "control_request", request_id: "r1", request: { name: "Write", input: { path: "a.md" } } });
    const { response } = await hear();
    const content = [{ type: "tool_result", tool_use_id: "t1", content: response }];
    say({ type: "user", message: { content } });
    say({ type: "result" });`,
  );
  setSessionPermissionMode("ses02", "normal");
  const prompt = '--force "x"\n$HOME';
  const runId = await startTurn({ provider: "cursor", prompt, cliSessionId: "c2" });
  const { requestId, ...question } = await computer.nextQuestion();
  setSessionPermissionMode("ses02", "auto");
  expect(question).toMatchObject({ kind: "workspace_write", relativePath: "a.md" });
  const options = ["--output-format", "stream-json", "--stream-partial-output", "--resume", "c2"];
  const content = JSON.stringify(["agent", "-p", ...options, ` ${prompt}`]);
  await expect
    .poll(() => shown.get(runId))
    .toContainEqual({ type: "log", level: "stderr", content });
  await resolveApproval({ requestId, approved: true });
  expect((await computer.resultOf(runId)).text).toBe("Done");

  const response = { behavior: "allow", updatedInput: { path: "a.md" } };
  const output = JSON.stringify({ subtype: "success", request_id: "r1", response });
  expect(shown.get(runId)).toContainEqual({ type: "tool-result", callId: "t1", output });
});

test.each([
  [undefined, "thread/start", { cwd: folder }, "th1"],
  ["th0", "thread/resume", { threadId: "th0", excludeTurns: true, cwd: folder }, "th0"],
])("Codex, resuming %s, is led by %s and goes on while the user thinks", async (...example) => {
  const [cliSessionId, method, threadParams, threadId] = example;
  installAgent(
    "codex",
    `
    const heard = [];
    const next = async () => heard[heard.push(await hear()) - 1];
    say({ method: "configWarning", params: {} });
    say({ id: (await next()).id, result: {} });
    await next();
    const mcp_servers = { db: { command: "db", tools: { drop: { approval_mode: "approve" } } } };
    const apps = { _default: null, mail: { tools: null, links: { me: {} } } };
    const plugins = { post: { enabled: true, mcp_servers } };
    say({ id: (await next()).id, result: { config: { mcp_servers, apps, plugins } } });
    say({ id: (await next()).id, error: { message: "Unknown method" } });
    const { id, params } = await next();
    const threadId = params.threadId ?? "th1";
    say({ id, result: { thread: { id: threadId } } });
    say({ id: (await next()).id, result: {} });
    say({ method: "thread/started", params: { thread: { id: "helper" } } });
    say({ method: "turn/started", params: { threadId: "helper" } });
    const item = { type: "commandExecution", id: "h1", command: "ls", aggregatedOutput: "a.md" };
    say({ method: "item/started", params: { threadId: "helper", item } });
    say({ method: "item/completed", params: { threadId: "helper", item } });
    say({ method: "turn/completed", params: { threadId: "helper" } });
    const command = "/usr/bin/bash -lc 'rm -rf \\"a b\\"'";
    say({ id: 0, method: "item/commandExecution/requestApproval", params: { command } });
    say({ method: "item/agentMessage/delta", params: { delta: "Meanwhile" } });
    await next();
    say({ method: "item/agentMessage/delta", params: { delta: JSON.stringify(heard) } });
    say({ method: "turn/completed", params: { threadId } });`,
  );
  const runId = await startTurn({ provider: "codex", cliSessionId });
  const { requestId, ...question } = await computer.nextQuestion();
  expect(question).toMatchObject({ command: 'rm -rf "a b"', summary: 'Codex: rm -rf "a b"' });
  const meanwhile = { type: "text", content: "Meanwhile" };
  await expect.poll(() => shown.get(runId)).toContainEqual(meanwhile);
  await resolveApproval({ requestId, approved: true });

  expect(shown.get(runId)).toContainEqual({ type: "tool-result", callId: "h1", output: "a.md" });

  const { text } = await computer.resultOf(runId);
  const asksFirst = {
    approvalPolicy: "untrusted",
    approvalsReviewer: "user",
    sandboxPolicy: { type: "dangerFullAccess" },
  };
  const input = [{ type: "text", text: "Tidy up" }];
  const params = { threadId, cwd: folder, input, ...asksFirst };
  const clientInfo = { name: "zavik-desktop", version: "0.1.0" };
  const tools = { drop: { approval_mode: "prompt" } };
  const prompt = { default_tools_approval_mode: "prompt" };
  const mcp_servers = { db: { ...prompt, tools } };
  const apps = { _default: prompt, mail: { ...prompt, tools: {}, links: { me: prompt } } };
  const config = { mcp_servers, apps, plugins: { post: { mcp_servers } } };
  expect(JSON.parse(text)).toEqual(
    [
      { id: 1, method: "initialize", params: { clientInfo } },
      { method: "initialized", params: {} },
      { id: 11, method: "config/read", params: { cwd: folder } },
      { id: 12, method: "plugin/installed", params: { cwds: [folder] } },
      { id: 2, method, params: { ...threadParams, config } },
      { id: 10, method: "turn/start", params },
      { id: 0, result: { decision: "accept" } },
    ].map((message) => ({ jsonrpc: "2.0", ...message })),
  );
  expect(shown.get(runId)?.at(-1)).toMatchObject({
    doneStatus: "completed",
    cliSessionId: threadId,
  });
});

test("Codex asks about the tools that come with plugins, and tells of these once for a while", async () => {
  installAgent(
    "codex",
    `
    const own = [{ id: "post@own", name: "post" }, { id: "odd@own", name: "odd" }];
    const bought = [{ id: "disk@shop", name: "disk", remotePluginId: "p1" }];
    const marketplaces = [{ path: "/own.json", plugins: own }, { name: "shop", plugins: bought }];
    const { existsSync } = require("node:fs");
    const servers = { post: ["mail", "db"], p1: ["disk"], odd: existsSync("mended") ? [] : null };
    const tools = { drop: { approval_mode: "approve" } };
    const config = { plugins: { "post@own": { enabled: true, mcp_servers: { db: { tools } } } } };
    const told = { reads: 0 };
    for (;;) {
      const { id, method, params } = await hear();
      const mcpServers = servers[params.pluginName];
      if (method === "plugin/read") told.reads++;
      if (method === "thread/start") told.plugins = params.config.plugins;
      if (mcpServers === null) say({ id, error: { message: "Cannot be read" } });
      else if (id) say({ id, result: { config, marketplaces, plugin: { mcpServers }, threadId: "th1" } });
      if (method !== "turn/start") continue;
      say({ method: "item/agentMessage/delta", params: { delta: JSON.stringify(told) } });
      say({ method: "turn/completed", params: { threadId: "th1" } });
    }`,
  );
  const cwd = mkdtempSync(join(folder, "plugins-"));
  const turn = async () =>
    JSON.parse((await computer.resultOf(await startTurn({ provider: "codex", cwd }))).text);
  const asked = { default_tools_approval_mode: "prompt", tools: {} };
  const db = { ...asked, tools: { drop: { approval_mode: "prompt" } } };
  const plugins = {
    "post@own": { mcp_servers: { mail: asked, db } },
    "disk@shop": { mcp_servers: { disk: asked } },
  };
  expect(await turn()).toEqual({ reads: 3, plugins });
  writeFileSync(join(cwd, "mended"), "");
  const all = { ...plugins, "odd@own": { mcp_servers: {} } };
  expect(await turn()).toEqual({ reads: 3, plugins: all });
  expect(await turn()).toEqual({ reads: 0, plugins: all });
});

test("an abort ends the agent with its children, and the chat's next turn waits for that", async () => {
  installAgent(
    "claude",
    `
    const { existsSync, writeFileSync } = require("node:fs");
    const { message } = await hear();
    if (message.content === "Next") {
      say({ type: "error", message: existsSync("ended") ? "The last one has ended" : "Too early" });
      process.exit();
    }
    const end = () => { writeFileSync("ended", ""); process.exit(); };
    process.on("SIGTERM", () => setTimeout(end, 300));
    const child = require("node:child_process").spawn(process.execPath, ["-e", "setInterval(() => {}, 9)"]);
    say({ type: "system", subtype: String(child.pid) });`,
  );
  const runId = await startTurn({ provider: "claude" });
  await expect.poll(() => shown.get(runId)).toHaveLength(1);
  const next = await startTurn({ provider: "claude", prompt: "Next" });
  const abort = await computer.run({ tool: "local_cli.abort", args: { requestId: ` ${runId} ` } });
  expect(abort).toBe("aborted");

  expect((await computer.resultOf(runId)).text).toBe("Turn aborted");
  expect((await computer.resultOf(next)).text).toBe("Error: The last one has ended");
  const [started, done] = shown.get(runId) ?? [];
  expect(done).toEqual({ type: "done", doneStatus: "aborted" });
  expect(toldOf(runId)).toEqual([started, "Turn aborted"]);
  const child = started?.type === "status" ? Number(started.status) : 0;
  expect(child).toBeGreaterThan(0);
  await expect.poll(() => isAlive(child)).toBe(false);
});

test("an agent ends whose turn the service has given up while the computer slept", async () => {
  installAgent("claude", `say({ type: "system", subtype: String(process.pid) });`);
  const setRun = (activeRunId: string | null) =>
    computer.dev({ patch: { record: "chatSession", id: "ses02", set: { activeRunId } } });
  const looks = () => computer.requests("/v1/chat/sessions/ses02").length;
  await setRun("run");
  const before = looks();
  const runId = await startTurn({ provider: "claude" });
  await expect.poll(looks, { timeout: 4000 }).toBeGreaterThan(before);
  await setRun(null);
  giveUpRequests();
  expect((await computer.resultOf(runId)).text).toBe("Turn aborted");
}, 10_000);

test("an answer is complete before its agent has ended, for which only the next turn waits", async () => {
  installAgent(
    "claude",
    `
    const { existsSync, writeFileSync } = require("node:fs");
    const end = () => { writeFileSync("gone", ""); process.exit(); };
    process.on("SIGTERM", () => setTimeout(end, 1000));
    say({ type: "stream_event", event: { type: "text_delta", text: String(existsSync("gone")) } });
    say({ type: "result" });`,
  );
  const answer = async () => (await computer.resultOf(await startTurn({}))).text;
  expect(await answer()).toBe("false");
  expect(existsSync(join(folder, "gone"))).toBe(false);
  expect(await answer()).toBe("true");
});

test("an agent waits until the service has heard it, and can be stopped meanwhile", async () => {
  installAgent(
    "claude",
    `
    const event = { type: "text_delta", text: "more ".repeat(2000) };
    const line = JSON.stringify({ type: "stream_event", event }) + "\\n";
    const isHeard = () => new Promise((resolve) => {
      process.stdout.write(line, () => resolve(true));
      setTimeout(resolve, 500, false);
    });
    while (await isHeard());
    require("node:fs").writeFileSync("waits", "");
    setInterval(() => {}, 1000);`,
  );
  const rule = { path: "/v1/desktop/executor/local-cli/events", hold: "events" };
  await computer.dev({ rules: [rule] });
  const runId = await startTurn({ provider: "claude" });
  await expect.poll(() => existsSync(join(folder, "waits")), { timeout: 10_000 }).toBe(true);
  await computer.run({ tool: "local_cli.abort", args: { requestId: runId } });
  expect((await computer.resultOf(runId)).text).toMatch(/^more /);
  await computer.dev({ rules: [], release: "events" });
});

test("a sign-out ends the agent, whose question nobody else is asked", async () => {
  installAgent(
    "claude",
    `
    say({ type: "system", subtype: String(process.pid) });
    say({ type: "control_request", request_id: "r1", request: { tool_name: "Bash" } });`,
  );
  const runId = await startTurn({});
  const { requestId } = await computer.nextQuestion();
  const [started] = shown.get(runId) ?? [];
  await setLocalExecutorAuth(null);
  const agent = started?.type === "status" ? Number(started.status) : 0;
  expect(agent).toBeGreaterThan(0);
  await expect.poll(() => isAlive(agent)).toBe(false);
  await expect(resolveApproval({ requestId, approved: true })).rejects.toThrow("Unknown approval");
  computer.openChat();
  await computer.signIn();
  // The chat would take no other question.
  expect((await computer.resultOf(runId)).ok).toBe(false);
  await computer.untilItPolls();
});

const answerAnew = `
  say({ type: "stream_event", event: { type: "text_delta", text: "Here" } });
  say({ type: "result", session_id: "c9" });`;

test.each([
  [
    "claude",
    `
    const errors = ["No conversation found with session ID: old"];
    if (args.includes("--resume")) say({ type: "result", is_error: true, errors });
    else {${answerAnew}}`,
  ],
  [
    "codex",
    `
    for (;;) {
      const { id, method } = await hear();
      const error = { code: -32600, message: "no rollout found for thread id old" };
      if (method === "thread/resume") say({ id, error });
      else if (id) say({ id, result: { threadId: "c9" } });
      if (method !== "turn/start") continue;
      say({ method: "item/agentMessage/delta", params: { delta: "Here" } });
      say({ method: "turn/completed", params: { threadId: "c9", turn: { status: "completed" } } });
    }`,
  ],
])("a conversation that %s has lost goes on in a new one", async (provider, script) => {
  installAgent(provider, script);
  const runId = await startTurn({ provider, cliSessionId: "old" });
  expect((await computer.resultOf(runId)).text).toBe("Here");
  const texts = shown.get(runId)?.filter(({ type }) => type === "text");
  expect(texts).toEqual([
    { type: "text", content: expect.stringContaining("The earlier conversation is no longer") },
    { type: "text", content: "Here" },
  ]);
  expect(shown.get(runId)?.at(-1)).toMatchObject({ doneStatus: "completed", cliSessionId: "c9" });
});

test("the question of an agent that dies is taken back", async () => {
  const withdrawn = new Promise((resolve) => {
    computer.onPage(operations.localExecutor.onCancelApproval, resolve);
  });
  installAgent(
    "claude",
    `
    say({ type: "control_request", request_id: "r1", request: { tool_name: "Bash" } });
    setTimeout(() => process.kill(process.pid, "SIGKILL"), 200);`,
  );
  const runId = await startTurn({});
  const { requestId } = await computer.nextQuestion();
  expect(await withdrawn).toEqual({ requestId });
  expect((await computer.resultOf(runId)).text).toBe("Error: claude was ended by SIGKILL");
});

const refusing = (method: string) => `
  for (;;) {
    const { id, method } = await hear();
    if (method === "${method}") say({ id, error: { message: "No " + method } });
    else if (id) say({ id, result: { threadId: "th1" } });
  }`;

test.each([
  ["claude", "claude exited with code 3", "process.exit(3)"],
  ["claude", "run `claude` in a local", "process.stderr.write('Error 401'); process.exit(1)"],
  ["claude", "claude exited with code 1", "console.log('Not logged in'); process.exit(1)"],
  [
    "claude",
    "run `claude` in a local",
    "say({ type: 'assistant', error: 'authentication_failed' })",
  ],
  ["claude", "ended without an answer", "console.log('x'.repeat(1e6)); process.exit()"],
  ["cursor-agent", "run `cursor-agent` in", "console.error('Please log in'); process.exit(1)"],
  ["cursor-agent", "cursor-agent was ended by SIGTERM", "process.kill(process.pid, 'SIGTERM')"],
  ["cursor-agent", "Invalid session id: -f", "say({ type: 'result' })", "-f"],
  ["codex", "codex app-server exited with code 2", "process.exit(2)"],
  [
    "codex",
    "Codex ended before its turn was done",
    "say({ method: 'item/agentMessage/delta', params: { delta: 'Half' } }); process.exit()",
  ],
  ["codex", "codex was ended by SIGKILL", "process.kill(process.pid, 'SIGKILL')"],
  ["codex", "No initialize", refusing("initialize")],
  ["codex", "No thread/resume", refusing("thread/resume"), "th0"],
  ["codex", "No turn/start", refusing("turn/start")],
])("%s fails: %s", async (command, reason, script, cliSessionId?: string) => {
  installAgent(command, script);
  const runId = await startTurn({ provider: command.replace("-agent", ""), cliSessionId });
  const { text } = await computer.resultOf(runId);
  expect(text).toMatch(/^Error: /);
  expect(text).toContain(reason);
  expect(shown.get(runId)?.at(-1)).toMatchObject({ type: "done", doneStatus: "failed" });
  expect(JSON.stringify(shown.get(runId)).length).toBeLessThan(31_000);
});

test.each([
  ["outside the chat's folder", "..", "Path escapes workspace root"],
  ["behind a link that leads outside", "link", "Path escapes workspace root"],
  ["whose brief would be written outside", "trap", "Path escapes workspace root"],
  ["that does not exist", "nowhere", "找不到工作目录"],
])("a turn in a folder %s is refused", async (_case, name, reason) => {
  installAgent("claude", "say({ type: 'result' })");
  const { workspace } = computer;
  const outside = mkdtempSync(join(tmpdir(), "zavik-outside-"));
  if (name === "link") symlinkSync(outside, join(workspace, name));
  if (name === "trap") {
    mkdirSync(join(workspace, name));
    symlinkSync(outside, join(workspace, name, ".zavik"));
  }
  const args = { cwd: join(workspace, name) };
  const runId = await computer.invoke({ tool: "local_cli.turn", sessionId: "ses01", args });
  expect((await computer.resultOf(runId)).text).toContain(`Error: ${reason}`);
  expect(shown.get(runId)).toMatchObject([{ type: "error" }, { doneStatus: "failed" }]);
  expect(readdirSync(outside)).toEqual([]);
});

test.each(["claude", "codex"])(
  "a program that lies in the working folder does not pass for %s",
  async (provider) => {
    writeFileSync(join(folder, provider), "#!/bin/sh\necho taken", { mode: 0o755 });
    vi.stubEnv("PATH", ":");
    const runId = await startTurn({ provider });
    const { text } = await computer.resultOf(runId);
    vi.unstubAllEnvs();
    expect(text).toContain(`Command \`${provider}\` was not found`);
    expect(shown.get(runId)?.[0]).toMatchObject({ type: "error", errorCode: "not_installed" });
  },
);

test("a turn that a quit has cut off does not count as done", async () => {
  installAgent("claude", "say({ type: 'system' }); setInterval(() => {}, 1000)");
  const runId = await startTurn({});
  await expect.poll(() => shown.get(runId)).toHaveLength(1);
  await endCalls();
  expect(await computer.resultOf(runId)).toMatchObject({
    ok: false,
    text: expect.stringContaining("before this turn had ended"),
  });
});

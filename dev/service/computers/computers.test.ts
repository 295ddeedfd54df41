import { beforeEach, expect, test } from "vitest";
import { clientOf, setSwitches } from "../testClient";

const linyue = clientOf("linyue");
let host: { hostId: string; hostCredential: string };

beforeEach(async () => {
  await setSwitches({ reset: true, pace: 0 });
  const computer = { displayName: "书房的电脑", platform: "linux", remoteControlEnabled: true };
  host = (await linyue.runtime("POST /v1/desktop/hosts/register", computer)).body;
});

const poll = async (waitMs = 2000) =>
  (await linyue.runtime("POST /v1/desktop/executor/poll", { ...host, waitMs })).body;
const postResult = (requestId: string, text: string) =>
  linyue.runtime("POST /v1/desktop/executor/result", { requestId, ok: true, text });
const ask = async (text: string, permissionMode: string) => {
  const messages = [{ id: `m${text}`, role: "user", parts: [{ type: "text", text }] }];
  const desktopLocal = { executorOnline: true, capabilities: [], permissionMode };
  const body = { messages, hostId: host.hostId, desktopLocal };
  return (await linyue.runtime("POST /v1/chat/stream", body)).body as string;
};

test("a command waits for the user's decision, then for the computer", async () => {
  const idle = poll();
  const answer = ask("run git status", "normal");
  const { approvals, requests } = await idle;
  expect([requests, approvals]).toMatchObject([[], [{ tool: "desktop_shell_run" }]]);

  const decide = (decision: string) =>
    linyue.runtime(`POST /v1/desktop/approvals/${approvals[0].id}/decide`, { decision });
  const next = poll();
  await decide("approve");
  // The decision and the call may come with one answer or with two.
  const answers = [await next, ...((await next).requests.length ? [] : [await poll()])];
  expect(answers.at(-1)).toMatchObject({
    approvals: [],
    requests: [
      {
        requestId: approvals[0].requestId,
        args: { command: "git", args: ["status"] },
        preApproved: true,
      },
    ],
  });
  expect((await decide("reject")).status).toBe(409);
  await postResult(approvals[0].requestId, "nothing to commit");
  await postResult(approvals[0].requestId, "too late");
  expect(await answer).toContain('"output":"nothing to commit"');
});

test("a refusal, and a stop while the question is open, never reach the computer", async () => {
  const idle = poll();
  const refused = ask("ask rm notes.txt", "auto");
  const [approval] = (await idle).approvals;
  await linyue.runtime(`POST /v1/desktop/approvals/${approval.id}/decide`, { decision: "reject" });
  expect(await refused).toContain("tool-output-denied");
  expect(await poll()).toEqual({ requests: [], approvals: [] });

  const open = poll();
  const stopped = ask("ask rm drafts.txt", "auto");
  const { sessionId } = (await open).approvals[0];
  await linyue.runtime(`POST /v1/chat/sessions/${sessionId}/stop`);
  expect(await stopped).toContain('"type":"abort"');
  expect(await poll()).toEqual({ requests: [], approvals: [] });
});

test("an unchanged state is no news, and a second poll ends the first without requests", async () => {
  const started = Date.now();
  expect(await poll(80)).toEqual({ requests: [], approvals: [] });
  expect(Date.now() - started).toBeGreaterThanOrEqual(75);

  const first = poll();
  const second = poll();
  expect((await first).requests).toEqual([]);
  await setSwitches({ invoke: { tool: "desktop_workspace_list", args: {} } });
  expect((await second).requests).toHaveLength(1);

  const forgotten = poll();
  await setSwitches({ patch: { record: "host", id: host.hostId, remove: true } });
  await setSwitches({ reset: true });
  await forgotten;
  expect((await linyue.runtime("POST /v1/desktop/executor/poll", host)).status).toBe(404);
});

test("a coding agent's turn is stored event by event, and what comes after a stop is ignored", async () => {
  const connector = { provider: "codex", workspaceRoot: "/work", name: "Codex", ...host };
  const { agent } = (await linyue.web("POST /api/agents/local-cli-connectors", connector)).body;
  const { session } = (await linyue.runtime("POST /v1/chat/sessions", { agentId: agent.id })).body;
  const turns = `POST /v1/local-cli/sessions/${session.id}/turns`;
  const begin = () => linyue.runtime(turns, { prompt: "Summarise README.md" });
  expect((await begin()).status).toBe(503);

  const idle = poll();
  const { requestId } = (await begin()).body;
  expect((await begin()).status).toBe(409);
  expect((await idle).requests).toMatchObject([
    { requestId, tool: "local_cli.turn", args: { provider: "codex", cwd: "/work" } },
  ]);

  const report = (...events: object[]) =>
    linyue.runtime("POST /v1/desktop/executor/local-cli/events", { requestId, events });
  await report({ type: "status", status: "thread-started", cliSessionId: "th1", model: "gpt-5" });
  await report({ type: "tool-use", callId: "c1", tool: "shell" });
  await report({ type: "tool-result", callId: "c1", output: "# Aurora" });
  await report({ type: "text", content: "Aurora is " }, { type: "text", content: "a client." });
  const answer = async () => {
    const read = await linyue.runtime(`GET /v1/chat/sessions/${session.id}`);
    return read.body.messages[1];
  };
  expect((await answer()).metadata).toMatchObject({
    cliModel: "gpt-5",
    localCliParts: [
      { toolName: "shell", state: "output-available", output: "# Aurora" },
      { type: "text", text: "Aurora is a client." },
    ],
  });

  const busy = poll();
  await linyue.runtime(`POST /v1/local-cli/sessions/${session.id}/abort`);
  expect((await busy).requests).toMatchObject([{ tool: "local_cli.abort", args: { requestId } }]);
  await report({ type: "text", content: " More." });
  await postResult(requestId, "More.");
  expect(await answer()).toMatchObject({ streamStatus: "stopped" });
  expect((await answer()).metadata.localCliParts).toHaveLength(2);
});

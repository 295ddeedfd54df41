import { beforeEach, expect, test } from "vitest";
import { newId } from "../store/store";
import { clientOf, setSwitches } from "../testClient";

const linyue = clientOf("linyue");

beforeEach(() => setSwitches({ reset: true, pace: 0 }));

function question(text: string) {
  return { id: newId("q"), role: "user", parts: [{ type: "text", text }] };
}

/** The chunks of a stream that has ended. */
function chunksOf(stream: string) {
  const lines = stream.split("\n\n").filter(Boolean);
  expect(lines.pop()).toBe("data: [DONE]");
  return lines.map((line) => JSON.parse(line.slice("data: ".length)));
}

function textOf(chunks: { type: string; delta?: string }[]): string {
  return chunks.map(({ type, delta }) => (type === "text-delta" ? delta : "")).join("");
}

async function sessionOf(id: string) {
  return (await linyue.runtime(`GET /v1/chat/sessions/${id}`)).body;
}

test("a first message makes a session that holds what was streamed", async () => {
  const reply = await linyue.open("POST /v1/chat/stream", { messages: [question("你好")] });
  const chunks = chunksOf(await reply.text());
  const { session, messages } = await sessionOf(reply.headers.get("x-chat-session-id") ?? "");
  expect(session).toMatchObject({ title: "你好", agentId: "assistant", activeRunId: null });
  expect(messages[1]).toMatchObject({
    metadata: chunks[0].messageMetadata,
    streamStatus: "done",
  });
  expect(messages[1].parts).toEqual([{ type: "text", text: textOf(chunks) }]);
  expect(textOf(chunks)).toContain("收到：你好");
});

test("a turn can be read again from its start, goes on unread, and ends when stopped", async () => {
  const first = await linyue.open("POST /v1/chat/stream", { messages: [question("wait")] });
  const id = first.headers.get("x-chat-session-id") ?? "";
  await first.body?.cancel();

  const again = await linyue.open(`GET /v1/chat/sessions/${id}/stream`);
  const busy = await sessionOf(id);
  expect(busy.session.activeRunId).toMatch(/^run/);
  expect(busy.messages[1].streamStatus).toBe("streaming");
  const second = { sessionId: id, messages: [question("你好")] };
  expect((await linyue.runtime("POST /v1/chat/stream", second)).status).toBe(409);

  await linyue.runtime(`POST /v1/chat/sessions/${id}/stop`);
  const chunks = chunksOf(await again.text());
  expect(chunks[0].messageMetadata.runId).toBe(busy.session.activeRunId);
  expect(chunks.at(-1)).toEqual({ type: "abort" });
  const stopped = await sessionOf(id);
  expect([stopped.session.activeRunId, stopped.messages[1].streamStatus]).toEqual([
    null,
    "stopped",
  ]);
  expect((await linyue.open(`GET /v1/chat/sessions/${id}/stream`)).status).toBe(204);
});

test("an answer made anew replaces the old one, and refusals change nothing", async () => {
  const ask = (...messages: object[]) =>
    linyue.runtime("POST /v1/chat/stream", { sessionId: "ses05", messages });
  const { messages } = await sessionOf("ses05");
  expect((await ask(...messages, question("fail 503"))).status).toBe(503);
  expect((await sessionOf("ses05")).messages).toHaveLength(4);

  const untilThird = messages.slice(0, 3).map((message: { id: string; content: string }) => ({
    ...question("口语一点"),
    id: message.id,
  }));
  await ask(...untilThird);
  const now = (await sessionOf("ses05")).messages;
  expect(now.slice(0, 3)).toEqual(messages.slice(0, 3));
  expect(now).toHaveLength(4);
  expect(now[3].id).not.toBe(messages[3].id);
});

test("every card of the script can be acted on once", async () => {
  const show = async (text: string) => {
    const messages = [question(text)];
    const stream = await linyue.runtime("POST /v1/chat/stream", { sessionId: "ses01", messages });
    const chunks = chunksOf(stream.body);
    const card = chunks.find(({ type }) => type === "data-zavik-structured-card");
    const fence = /```zavik-[a-z-]+\n(.*)\n```/.exec(textOf(chunks))?.[1];
    return card?.data.payload ?? JSON.parse(fence ?? "");
  };
  const call = (path: string, body: object, headers?: Record<string, string>) =>
    linyue.runtime(`POST /v1/chat/${path}`, body, headers);

  const { requestId } = await show("card project");
  const approve = { requestId, action: "approve", idempotencyKey: "k1" };
  const approved = await call("project-approval", approve);
  expect(approved.body.project.slug).toMatch(/^answer-desk/);
  expect(await call("project-approval", approve)).toEqual(approved);
  const late = await call("project-approval", { ...approve, idempotencyKey: "k2" });
  expect(late).toMatchObject({ status: 409, body: { alreadyProcessed: true } });

  // A message that wasn't delivered may be sent again with the same key.
  const { eventId } = await show("card message please fail");
  const decide = { action: "approve", idempotencyKey: "k3" };
  const path = `outbound-approvals/${eventId}/decide`;
  expect((await call(path, decide)).body.delivered).toBe(false);
  expect((await call(path, { ...decide, editedText: "再试一次" })).body.delivered).toBe(true);

  const { batchId, items } = await show("card mcp");
  const draft = `sessions/ses01/mcp-connection-drafts/${batchId}/commit`;
  const commit = { selectedItemIds: [items[0].itemId], placement: "BIND_AGENT" };
  const committed = await call(draft, { ...commit, idempotencyKey: "k4" });
  const agent = await linyue.web("GET /api/agents/assistant/mcp-connections");
  expect(agent.body.connectionIds).toContain(committed.body.connectionIds[0]);
  expect((await call(draft, commit)).body).toMatchObject({ ok: false, reason: "committed" });

  const proposal = await show("card propose");
  const confirm = () =>
    call("sessions/ses01/timeline-events/confirm", proposal, { "X-Idempotency-Key": "k5" });
  expect((await confirm()).body).toEqual((await confirm()).body);
});

import { HTTPException } from "hono/http-exception";
import { answer, isRefused } from "../agent/script";
import { readTurn, startTurn, stopTurn } from "../agent/turns";
import { type Base, bodyOf, type Call } from "../call";
import { addMessage, createSession, messagesOf } from "../chatSessions";
import { defaultAssistantOf } from "../replies/agents";
import type { ChatSession, Message, MessagePart } from "../store/chat";
import { store } from "../store/store";
import { attachmentReply } from "../uploads";
import { sessionOf } from "./chatSessions";

interface Question {
  messages: { id: string; role: Message["role"]; parts: MessagePart[] }[];
  sessionId: string;
  agentId: string;
  hostId: string;
  attachmentIds: string[];
  desktopLocal: { permissionMode?: "normal" | "auto" };
}

export function serveChatStream(runtime: Base): void {
  runtime.post("/v1/chat/stream", async (call) => {
    const asked = await bodyOf<Question>(call);
    const question = asked.messages?.findLast(({ role }) => role === "user");
    if (!question) throw plainRefusal(400, "没有收到消息");
    const text = textOf(question.parts);
    if (isRefused(text)) throw plainRefusal(503, "模型服务暂时不可用，请稍后重试");

    const session = asked.sessionId
      ? askedSession(call, asked.sessionId)
      : newSession(call, asked, text);
    if (session.executionMode === "local_cli")
      throw plainRefusal(400, "这个对话由本地编程智能体回答");
    if (session.activeRunId) throw plainRefusal(409, "上一条消息还在回答中");

    const attachments = (asked.attachmentIds ?? [])
      .flatMap((id) => store.file.get(id) ?? [])
      .map(attachmentReply);
    alignMessages(session.id, asked.messages ?? [], attachments);
    startTurn(
      session,
      {
        hostId: asked.hostId ?? session.boundHostId,
        asksFirst: asked.desktopLocal?.permissionMode !== "auto",
      },
      (turn) => answer(turn, text, attachments),
    );
    return readTurn(session.id) ?? call.body(null, 204);
  });

  runtime.get("/v1/chat/stream", (call) => call.body(null, 204));

  runtime.get("/v1/chat/sessions/:id/stream", (call) => {
    return readTurn(sessionOf(call).id) ?? call.body(null, 204);
  });

  runtime.post("/v1/chat/sessions/:id/stop", (call) => {
    stopTurn(sessionOf(call).id);
    return call.json({});
  });
}

/** The client shows the body of a refused turn as it stands. */
function plainRefusal(status: 400 | 404 | 409 | 503, text: string): HTTPException {
  return new HTTPException(status, { res: new Response(text, { status }) });
}

function askedSession(call: Call, id: string): ChatSession {
  const session = store.chatSession.get(id);
  if (session?.userId !== call.get("user").id) throw plainRefusal(404, "对话不存在");
  return session;
}

function newSession(call: Call, { agentId, hostId }: Partial<Question>, text: string): ChatSession {
  const organizationId = call.get("organization").id;
  return createSession({
    organizationId,
    userId: call.get("user").id,
    agentId: agentId ?? defaultAssistantOf(organizationId)?.id ?? null,
    boundHostId: hostId ?? null,
    originClientPlatform: "electron",
    title: text.slice(0, 30),
  });
}

/**
 * Brings the stored conversation in line with the one that the client sent: what came after its
 * last known message is dropped, and a new question is added under an id of the service's own.
 */
function alignMessages(
  sessionId: string,
  sent: Question["messages"],
  attachments: Message["attachments"],
): void {
  const stored = messagesOf(sessionId);
  const sentIds = sent.map(({ id }) => id);
  const lastKnown = stored.findLastIndex(({ id }) => sentIds.includes(id));
  for (const { id } of stored.slice(lastKnown + 1)) store.message.delete(id);
  const [question] = sent.slice(-1);
  if (!question || store.message.has(question.id)) return;
  addMessage(sessionId, {
    role: question.role,
    parts: [{ type: "text", text: textOf(question.parts) }],
    attachments,
  });
}

function textOf(parts: MessagePart[]): string {
  return parts.map((part) => (part.type === "text" ? part.text : "")).join("");
}

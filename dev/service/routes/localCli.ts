/*
 * Runs prompts through a coding agent on the computer bound to a chat session, and builds the
 * assistant's message from what the agent reports. A turn begins with a prompt, is sent to the
 * host as an invocation, and collects events that arrive by separate calls carrying the
 * invocation's request id. It ends with the invocation's result or with an abort. The turns map
 * holds the running turn of each session and must agree with the session's activeRunId, so
 * beginTurn and endTurn change both.
 */
import { type Base, bodyOf, refusal } from "../call";
import { addMessage } from "../chatSessions";
import { HOST_OFFLINE, invoke } from "../computers/invocations";
import { isOnline } from "../computers/presence";
import type { ChatSession, Message, MessagePart } from "../store/chat";
import { newId, timeOfChange } from "../store/store";
import { sessionOf } from "./chatSessions";

const THIRTY_MINUTES = 1_800_000;

/** What a coding agent says while it works. */
type CliEvent = { cliSessionId?: string; model?: string } & (
  | { type: "text" | "thinking" | "error" | "log"; content: string }
  | { type: "tool-use"; callId: string; tool: string; input?: object }
  | { type: "tool-result"; callId: string; output: unknown }
  | { type: "status" | "done" }
);

/**
 * One prompt and the reply that grows from it. The requestId ties incoming events and an abort to
 * this turn, and message is the assistant's message that noteEvent fills.
 */
interface Turn {
  hostId: string;
  session: ChatSession;
  message: Message;
  requestId: string;
}

/** The turns that coding agents work on, by session. */
const turns = new Map<string, Turn>();

export function serveLocalCli(runtime: Base): void {
  runtime.post("/v1/local-cli/sessions/:id/turns", async (call) => {
    const session = sessionOf(call);
    const { prompt } = await bodyOf<{ prompt: string }>(call);
    if (!prompt?.trim()) throw refusal(400, "消息不能为空");
    const { boundHostId: hostId } = session;
    if (!hostId || !isOnline(hostId)) throw refusal(503, HOST_OFFLINE);
    // Nothing is awaited between this check and the moment beginTurn sets activeRunId, so two
    // requests cannot both pass it and start a turn.
    if (session.activeRunId) {
      throw refusal(409, "该会话已有进行中的 local_cli turn / local_cli turn already in progress");
    }
    const turn = beginTurn(session, hostId, prompt);
    return call.json({
      runId: session.activeRunId,
      requestId: turn.requestId,
      messageId: turn.message.id,
    });
  });

  runtime.post("/v1/local-cli/sessions/:id/abort", (call) => {
    const session = sessionOf(call);
    const turn = turns.get(session.id);
    if (!turn) return call.json({});
    // The turn ends before the computer hears of it, so the session is free at once, and a result
    // that the stopped invocation still brings finds another turn or none in the map.
    endTurn(turn, "stopped");
    void invoke(turn.hostId, {
      requestId: newId("inv"),
      tool: "local_cli.abort",
      args: { requestId: turn.requestId },
    });
    return call.json({});
  });

  runtime.post("/v1/desktop/executor/local-cli/events", async (call) => {
    const { requestId, events = [] } = await bodyOf<{ requestId: string; events: CliEvent[] }>(
      call,
    );
    const turn = [...turns.values()].find((running) => running.requestId === requestId);
    // Events whose turn has ended, or was never known, are dropped, yet the caller still gets a
    // normal reply.
    for (const event of turn ? events : []) noteEvent(turn as Turn, event);
    return call.json({});
  });
}

/**
 * Adds the user's message, then an empty assistant message that is streaming, and sends the prompt
 * to the host. The turn is in the map before the invocation leaves, so that the first events can
 * find it.
 */
function beginTurn(session: ChatSession, hostId: string, prompt: string): Turn {
  const { id, cliProvider, cliCwd, cliSessionId } = session;
  addMessage(id, { role: "user", parts: [{ type: "text", text: prompt }] });
  const turn: Turn = {
    hostId,
    session,
    requestId: newId("inv"),
    message: addMessage(id, {
      role: "assistant",
      streamStatus: "streaming",
      metadata: { localCliParts: [] },
    }),
  };
  turns.set(id, turn);
  session.activeRunId = newId("run");
  session.updatedAt = timeOfChange();
  const args = {
    provider: cliProvider,
    prompt,
    cwd: cliCwd,
    cliSessionId: cliSessionId ?? undefined,
    sessionId: id,
  };
  const invocation = { requestId: turn.requestId, tool: "local_cli.turn", args, sessionId: id };
  // The result is not awaited: the route answers with the ids while the agent works for up to
  // thirty minutes. A failure is first noted as a part of the message, then the turn closes as
  // "error".
  void invoke(hostId, invocation, { timeoutMs: THIRTY_MINUTES }).then(({ ok, text }) => {
    // A stopped turn may still bring its result.
    if (turns.get(id) !== turn) return;
    if (!ok) noteEvent(turn, { type: "error", content: text });
    endTurn(turn, ok ? "done" : "error");
  });
  return turn;
}

function endTurn(turn: Turn, streamStatus: Message["streamStatus"]): void {
  turns.delete(turn.session.id);
  turn.message.streamStatus = streamStatus;
  turn.session.activeRunId = null;
  turn.session.updatedAt = timeOfChange();
}

/**
 * Adds one event to the assistant's message. The agent's session id is kept on the chat session,
 * from which the next turn passes it on. "status" and "done" events change no parts and do not end
 * the turn; the invocation's result does that.
 */
function noteEvent({ session, message }: Turn, event: CliEvent): void {
  session.cliSessionId = event.cliSessionId ?? session.cliSessionId;
  const metadata = message.metadata ?? {};
  const parts = metadata.localCliParts ?? [];
  // The metadata object is replaced, but it holds the same parts array that the cases below push
  // to, so their changes show in the message.
  message.metadata = {
    ...metadata,
    cliModel: event.model ?? metadata.cliModel,
    localCliParts: parts,
  };

  switch (event.type) {
    case "text":
      appendTo(parts, "text", event.content);
      break;
    case "thinking":
      appendTo(parts, "reasoning", event.content);
      break;
    case "error":
      parts.push({ type: "text", text: event.content });
      break;
    case "log":
      parts.push({ type: "text", text: event.content, metadata: { localCliLog: true } });
      break;
    case "tool-use":
      parts.push({
        type: "dynamic-tool",
        toolCallId: event.callId,
        toolName: event.tool,
        input: event.input ?? {},
        state: "input-available",
      });
      break;
    case "tool-result": {
      // The output joins the part of its own tool call, matched by callId. A result without a
      // matching call is ignored.
      const call = parts.find(
        (part) => part.type === "dynamic-tool" && part.toolCallId === event.callId,
      );
      if (call) Object.assign(call, { state: "output-available", output: event.output });
    }
  }
}

/** Text that follows text of the same kind belongs to it. */
function appendTo(parts: MessagePart[], type: "text" | "reasoning", text: string): void {
  const last = parts.at(-1);
  // "Hel" and then "lo" become one part, "Hello". A log line is also of type "text" but carries
  // metadata, so text after it starts a new part instead of running into the log.
  if (last?.type === type && !("metadata" in last)) last.text += text;
  else parts.push({ type, text });
}

import { DefaultChatTransport, parseJsonEventStream, uiMessageChunkSchema } from "ai";
import type { DesktopMcpTool } from "@/bridge/desktopMcp";
import type { DesktopToolsManifest } from "@/bridge/localExecutor";
import type { DesktopPermissionMode } from "@/bridge/permissionMode";
import { zavikConfig } from "@/bridge/serviceAddresses";
import type { SentQuestion } from "@/renderer/client/chats/chatRecords";
import { type ChatSessionDetail, runIn } from "@/renderer/client/chats/chatSessions";
import { pauseOf, readSession } from "@/renderer/client/chats/sessionReads";
import { streamFromHost } from "@/renderer/client/hostStream";
import { bearerHeaders, DesktopHttpError } from "@/renderer/client/http";
import { servicePath } from "@/renderer/client/servicePaths";
import { callService } from "@/renderer/client/session/calls";
import { withUnauthorizedRetry } from "@/renderer/client/session/renewal";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";
import { extentOf } from "./messageExtent";
import { findBegunSession, hasQuestion } from "./sentQuestions";
import { HeldUp, hear, hearAll } from "./silentAnswer";

/** What the pane has chosen for a turn, and what this computer offers for it. */
export interface TurnSettings {
  agentId: string | null;
  endpointId: string | null;
  mcpConnectionIds: string[];
  hostId: string | null;
  workspaceRootLabel: string | null;
  permissionMode: DesktopPermissionMode;
  mcpTools: DesktopMcpTool[];
  /** An MCP server is connected, whether or not it has tools. */
  mcpReady: boolean;
  toolsManifest: DesktopToolsManifest | null;
}

interface Turn extends TurnSettings {
  /** The whole conversation: the service drops what it does not hold. */
  messages: UiMessage[];
  sessionId: string | null;
  attachmentIds: string[];
}

const unlessEmpty = <Item>(list: Item[]) => (list.length > 0 ? list : undefined);

/** The body of a turn. What has no value is left out when it is sent. */
export function buildDesktopChatStreamRequestBody(turn: Turn) {
  const { sessionId, mcpTools } = turn;
  const hasMcp = turn.mcpReady || mcpTools.length > 0;
  return {
    messages: turn.messages,
    sessionId: sessionId ?? undefined,
    agentId: sessionId ? undefined : (turn.agentId ?? undefined),
    endpointId: turn.endpointId ?? undefined,
    mcpEffectiveConnectionIds: unlessEmpty(turn.mcpConnectionIds),
    hostId: turn.hostId ?? undefined,
    attachmentIds: unlessEmpty(turn.attachmentIds),
    clientPlatform: "electron",
    desktopLocal: {
      executorOnline: true,
      capabilities: [
        "workspace_list",
        "workspace_read",
        "workspace_write",
        "shell_run",
        ...(hasMcp ? ["mcp_host"] : []),
      ],
      workspaceRootLabel: turn.workspaceRootLabel ?? undefined,
      mcpTools: unlessEmpty(mcpTools),
      toolsManifest: turn.toolsManifest ?? undefined,
      permissionMode: turn.permissionMode,
    },
  };
}

interface ChatStream {
  /** Called just before each request, so that it carries what holds at that moment. */
  turn(attachmentIds: string[]): Promise<Turn>;
  sessionId(): string | null;
  /** How much of the answer is here. */
  arrived(): number;
  /** The service streams an answer, of the session that it names. */
  onAnswer(sessionId: string | null): void;
}

/** Sends a turn as the signed-in user, and hands its answer on while that arrives. */
async function fetchAsMember(
  address: RequestInfo | URL,
  { method, headers, ...turn }: RequestInit,
) {
  const credentials = await callService(async (by) => by);
  return withUnauthorizedRetry(credentials, async (by) => {
    const request = {
      url: String(address),
      method,
      headers: { ...Object.fromEntries(new Headers(headers)), ...bearerHeaders(by) },
      body: turn.body as string | undefined,
    };
    const reply = await streamFromHost(request, turn.signal ?? undefined);
    if (reply.status === 401) throw new DesktopHttpError(401, await reply.text());
    return reply;
  });
}

/** How much the service has of the answer that it gives in a session. */
function storedExtent(session: ChatSessionDetail | undefined) {
  // It has not begun. The first look that finds something of it has nothing to compare that with.
  if (!session) return Number.MAX_VALUE;
  const answer = mapSessionMessagesToUiMessages(session.messages.slice(-1))[0];
  return runIn(session) && answer ? extentOf(answer) : Infinity;
}

/** With one of these the service ends an answer. */
const LAST_PIECES = ["finish", "abort", "error"];

/**
 * Leaves out what only a newer service knows to say; the AI SDK would end the answer there. It would also
 * take for whole what a proxy has ended after its time.
 */
export class AnswerTransport extends DefaultChatTransport<UiMessage> {
  protected override processResponseStream(stream: ReadableStream<Uint8Array<ArrayBuffer>>) {
    let isWhole = false;
    return parseJsonEventStream({ stream, schema: uiMessageChunkSchema }).pipeThrough(
      new TransformStream({
        transform(piece, answer) {
          if (!piece.success) {
            console.warn("[DesktopAgentChat] piece of an answer left out:", piece.rawValue);
            return;
          }
          isWhole ||= LAST_PIECES.includes(piece.value.type);
          answer.enqueue(piece.value);
        },
        flush(answer) {
          if (!isWhole) answer.error(new HeldUp());
        },
      }),
    );
  }
}

/** Sends turns to the service, and picks up one that runs there already. */
export function createDesktopAgentTransport(stream: ChatStream) {
  const api = `${zavikConfig.apiBaseUrl}/v1/chat/stream`;
  /** What was asked last. */
  let question: SentQuestion | undefined;
  /** Whether the session has what was sent last, although the service may not have answered. */
  let isTaken = (_: ChatSessionDetail) => false;

  /** The session as it is by now, once it has what was sent. */
  async function takenSession() {
    const id = stream.sessionId();
    if (!id) return question && findBegunSession(question);
    const session = await readSession(id);
    return isTaken(session) ? session : undefined;
  }

  /** A proxy may hold an answer back from its first byte: then the looks at the session tell it. */
  async function openAnswer(address: RequestInfo | URL, request: RequestInit) {
    const over = new AbortController();
    const signal = AbortSignal.any([over.signal, ...(request.signal ? [request.signal] : [])]);
    let sessionId: string | null = null;
    async function extent() {
      const session = await takenSession();
      sessionId = session?.session.id ?? null;
      return storedExtent(session);
    }
    try {
      const answer = fetchAsMember(address, { ...request, signal });
      return await hear(answer, extent, pauseOf(stream.sessionId()));
    } catch (error) {
      over.abort(error);
      if (sessionId) stream.onAnswer(sessionId);
      throw error;
    }
  }

  return new AnswerTransport({
    api,
    async prepareSendMessagesRequest({ body }) {
      const asked: SentQuestion | undefined = body?.question;
      const turn = await stream.turn(asked?.attachments.map(({ id }) => id) ?? []);
      question = asked;
      isTaken = ({ activeRunId, messages }) =>
        asked ? hasQuestion(messages, asked) : activeRunId !== null;
      return { body: buildDesktopChatStreamRequestBody(turn) };
    },
    prepareReconnectToStreamRequest() {
      const path = servicePath`/v1/chat/sessions/${stream.sessionId() ?? ""}/stream`;
      isTaken = () => true;
      return { api: zavikConfig.apiBaseUrl + path };
    },
    async fetch(address, request = {}) {
      const reply = await openAnswer(address, request);
      // Without a body nothing runs that could be picked up.
      if (!reply.ok || !reply.body) return reply;
      isTaken = () => true;
      const named = reply.headers.get("X-Chat-Session-Id");
      stream.onAnswer(named);
      const look = named ? () => readSession(named) : takenSession;
      const extent = async () => storedExtent(await look());
      const pauseMs = pauseOf(stream.sessionId());
      return new Response(hearAll(reply.body, extent, pauseMs, stream.arrived), reply);
    },
  });
}

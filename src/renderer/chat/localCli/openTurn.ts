import {
  type ChatSessionSummary,
  createChatSession,
  listChatSessions,
} from "@/renderer/client/chats/chatSessions";
import {
  getDesktopAgentSessionsState,
  publishOpenedSession,
} from "@/renderer/client/chats/chatSessionsStore";
import { parseLocalCliTurnError, postLocalCliTurn } from "@/renderer/client/chats/localCliTurns";
import { formatApiError } from "@/renderer/client/errors";
import { makeOnce } from "@/renderer/client/orders";
import { callService } from "@/renderer/client/session/calls";
import { registerHost } from "@/renderer/client/session/hostRegistration";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { wait } from "@/renderer/kit/wait";
import { getDesktopHost, otherHostName } from "../desktopHost";
import { wrongHostText } from "./turnFailure";

/** How long this computer may need to tell the service that it is there. */
const PRESENCE_MS = 400;

const getMessages = messageTable(
  {
    hostNotReady: "本机 Host 未就绪，请检查登录与允许遥控设置",
    noConnector: "未选择本机 CLI 连接器",
    connectorUnavailable: "该连接器暂不可用，请稍后再试。",
    registeredAnew: "本机后来重新登记过，这个对话无法继续，请新建对话。",
  },
  {
    hostNotReady: "This computer is not ready. Check the sign-in and the remote control settings.",
    noConnector: "No local CLI connector is chosen",
    connectorUnavailable: "This connector is not available right now. Try again later.",
    registeredAnew:
      "This computer has been registered anew since, so this chat cannot go on. Begin a new one.",
  },
);

/** Makes the service accept turns for this computer. */
export async function prepareForTurn() {
  const computer = await callService(registerHost);
  if (!computer) throw new Error(getMessages(readStoredLocale()).hostNotReady);
}

/**
 * The service sends each turn of a chat to the registration under which the chat has begun. Only from this
 * computer's present one does it get here.
 */
export function throwUnlessBoundHere(session: ChatSessionSummary | undefined) {
  const otherHost = otherHostName(session);
  if (otherHost) throw new Error(wrongHostText(otherHost));
  const { hostId } = getDesktopHost();
  const boundHostId = session?.boundHostId ?? hostId;
  if (hostId && boundHostId !== hostId) {
    throw new Error(getMessages(readStoredLocale()).registeredAnew);
  }
}

/** Begins a chat with a coding agent; answers its session. */
export async function createLocalCliConnectorSession(chatId: string, agentId: string | null) {
  const text = getMessages(readStoredLocale());
  if (!agentId) throw new Error(text.noConnector);
  const { loaded, sessions } = getDesktopAgentSessionsState();
  const session = await makeOnce({
    what: `session of ${chatId} with ${agentId}`,
    make: async () => (await createChatSession({ agentId })).session,
    list: async () => (await listChatSessions()).sessions,
    known: loaded ? sessions : undefined,
    isIt: (made) => made.agentId === agentId && !made.preview,
  }).catch((error) => {
    throw new Error(formatApiError(error));
  });
  if (session.executionMode !== "local_cli") throw new Error(text.connectorUnavailable);
  publishOpenedSession(session);
  return session.id;
}

export async function openLocalCliTurn(sessionId: string, prompt: string) {
  const member = memberSignal();
  const post = () => postLocalCliTurn(sessionId, { prompt });
  try {
    return await post();
  } catch (error) {
    if (parseLocalCliTurnError(error).kind !== "host_offline") throw error;
    await wait(PRESENCE_MS);
    member.throwIfAborted();
    return post();
  }
}

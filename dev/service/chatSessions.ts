import { isOnline } from "./computers/presence";
import { type ChatSession, completeSession, type Message } from "./store/chat";
import { newId, select, store, timeOfChange } from "./store/store";

type NewSession = Partial<ChatSession> & Pick<ChatSession, "organizationId" | "userId">;

/** A session with a coding agent takes provider, folder and computer from its connector. */
export function createSession(written: NewSession): ChatSession {
  const localCli = store.agent.get(written.agentId ?? "")?.localCli;
  const session = completeSession({
    id: newId("ses"),
    createdAt: timeOfChange(),
    ...written,
    ...(localCli && {
      executionMode: "local_cli",
      cliProvider: localCli.provider,
      cliCwd: localCli.workspaceRoot,
      boundHostId: localCli.hostId,
    }),
  });
  store.chatSession.set(session.id, session);
  return session;
}

export function addMessage(
  sessionId: string,
  written: Pick<Message, "role"> & Partial<Message>,
): Message {
  const message: Message = {
    id: newId("msg"),
    sessionId,
    createdAt: timeOfChange(),
    streamStatus: "done",
    ...written,
  };
  store.message.set(message.id, message);
  return message;
}

export function messagesOf(sessionId: string): Message[] {
  return select(store.message, (message) => message.sessionId === sessionId);
}

export function sessionReply(session: ChatSession) {
  const { organizationId, userId, archived, cliSessionId, ...sent } = session;
  const agent = store.agent.get(session.agentId ?? "");
  const host = store.host.get(session.boundHostId ?? "");
  return {
    ...sent,
    agent: agent ? { name: agent.name, avatarUrl: agent.avatarUrl } : null,
    boundHost: host
      ? { displayName: host.displayName, status: isOnline(host.id) ? "online" : "offline" }
      : null,
    _count: { messages: messagesOf(session.id).length },
  };
}

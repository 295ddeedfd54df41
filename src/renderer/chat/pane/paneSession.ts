import { changeChat, readChat } from "@/renderer/client/chats/chatRecords";
import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import {
  getDesktopAgentSessionsState,
  useDesktopAgentSessions,
} from "@/renderer/client/chats/chatSessionsStore";
import { settingsOf, syncSettings } from "@/renderer/client/chats/chatSettings";
import { workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { catalog, selectionsOf } from "@/renderer/composer/composerSelections";
import type { TurnSettings } from "../conversation/chatStream";
import { desktopHostOffer, getDesktopHost } from "../desktopHost";
import { loadAgent } from "./usePaneBootstrap";

const isSession = (sessionId: string | null) => (session: { id: string }) =>
  session.id === sessionId;

export const useSessionSummary = (sessionId: string | null) =>
  useDesktopAgentSessions(({ sessions }) => sessions.find(isSession(sessionId)));

/** The name of the computer that a session is bound to, when that is another than this. */
export function otherHostName(session: ChatSessionSummary | undefined, hostId: string | null) {
  const { boundHostId, boundHost } = session ?? {};
  if (!boundHostId || !hostId || boundHostId === hostId) return null;
  return boundHost?.displayName.trim() || boundHostId;
}

export function otherHostOf(sessionId: string | null) {
  const session = getDesktopAgentSessionsState().sessions.find(isSession(sessionId));
  return otherHostName(session, getDesktopHost().hostId);
}

/** What goes with a turn that a chat begins at this moment. */
export async function turnSettings(chatId: string): Promise<TurnSettings> {
  // Nobody is asked with the connections of somebody else.
  if (!readChat(chatId).agent) await loadAgent(chatId);
  const offer = await desktopHostOffer();
  // A chat that has begun keeps its mode, whatever is chosen in others.
  changeChat(chatId, (chat) => ({ settings: settingsOf(chat) }));
  await syncSettings(chatId);
  const chat = readChat(chatId);
  const { modelId, connectionIds } = selectionsOf(chat, catalog.get());
  const { workspaceRoot, permissionMode } = settingsOf(chat);
  return {
    ...offer,
    agentId: chat.agent?.id ?? null,
    endpointId: modelId,
    mcpConnectionIds: connectionIds,
    permissionMode,
    workspaceRootLabel: workspaceRoot && workspaceRootBasename(workspaceRoot),
  };
}

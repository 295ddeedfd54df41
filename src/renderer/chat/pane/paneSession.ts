import type { ChatSessionSummary } from "@/renderer/client/chats/chatSessions";
import {
  getDesktopAgentSessionsState,
  useDesktopAgentSessions,
} from "@/renderer/client/chats/chatSessionsStore";
import {
  clearPaneLocal,
  promotePaneLocalToSession,
  readSessionLocal,
  type SessionLocalEntry,
  syncSessionLocalToMain,
  writeSessionLocal,
} from "@/renderer/client/chats/sessionLocalSettings";
import { workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { clearPaneComposer, getPaneComposerStore } from "@/renderer/composer/composerSelections";
import {
  clearDesktopComposerDraft,
  desktopComposerDraftKey,
  moveDesktopComposerDraft,
} from "@/renderer/composer/drafts";
import type { TurnSettings } from "../conversation/chatStream";
import type { PaneConversation } from "../conversation/paneConversation";
import { desktopHostOffer, getDesktopHost } from "../desktopHost";
import {
  type AgentSplitLeaf,
  findLeaf,
  getAgentSplitLayoutState,
  replacePaneSession,
} from "../workspace/splitLayout";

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

/** What goes with a turn that a pane begins at this moment. */
export async function turnSettings(
  paneId: string,
  sessionId: string | null,
): Promise<TurnSettings> {
  const { agentProfileId, selectedModelId, mcpConnectionIds } = getPaneComposerStore(paneId);
  const offer = await desktopHostOffer();
  const { workspaceRoot, permissionMode } = readSessionLocal({ paneId, sessionId });
  await syncSessionLocalToMain({ paneId, sessionId });
  return {
    ...offer,
    agentId: agentProfileId,
    endpointId: selectedModelId,
    mcpConnectionIds,
    permissionMode,
    workspaceRootLabel: workspaceRoot && workspaceRootBasename(workspaceRoot),
  };
}

interface AskedChat {
  /** As it was when it began to show the chat: each new chat makes another one of it. */
  pane: AgentSplitLeaf;
  kind: PaneConversation["kind"];
  /** What the chat could do here when it asked, unless the session has been told already. */
  settings?: SessionLocalEntry;
}

/**
 * Puts a session that the service has named into the pane that has asked for it. Answers false
 * when the pane has gone on to something else. A new chat takes along what was written and chosen
 * for it.
 */
export function adoptSession(
  { pane, kind, settings }: AskedChat,
  sessionId: string,
  before: string | null,
) {
  const { paneId } = pane;
  const now = findLeaf(getAgentSplitLayoutState().layout, paneId);
  getDesktopAgentSessionsState().requestReload();
  if (before) {
    if (now?.sessionId !== before) return false;
  } else if (now !== pane) {
    if (settings) writeSessionLocal({ paneId, sessionId }, settings);
    return false;
  } else {
    if (kind === "local-cli") {
      // It works in its connector's folder, not in one that was chosen for chats with others.
      writeSessionLocal({ paneId, sessionId: null }, { workspaceRoot: null });
    }
    moveDesktopComposerDraft(
      desktopComposerDraftKey(paneId, null),
      desktopComposerDraftKey(paneId, sessionId),
    );
    promotePaneLocalToSession(paneId, sessionId);
  }
  replacePaneSession({ targetPaneId: paneId, sessionId });
  return true;
}

/**
 * What was written and chosen for a new chat goes with its pane. It waits while another screen takes
 * the place of the panes.
 */
export function forgetClosedPane(paneId: string) {
  if (findLeaf(getAgentSplitLayoutState().layout, paneId)) return;
  clearPaneComposer(paneId);
  clearPaneLocal(paneId);
  clearDesktopComposerDraft(desktopComposerDraftKey(paneId, null));
}

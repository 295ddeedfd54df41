import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { readSessionLocal, writeSessionLocal } from "@/renderer/client/chats/sessionLocalSettings";
import { copyPaneComposer } from "@/renderer/composer/composerSelections";
import { desktopComposerDraftKey, moveDesktopComposerDraft } from "@/renderer/composer/drafts";
import { toast } from "@/renderer/kit/toast";
import type { DropZone } from "./paneDrags";
import { stopPane } from "./paneStops";
import {
  AGENT_SPLIT_MAX_LEAVES,
  findLeaf,
  focusPane,
  getAgentSplitLayoutState,
  mergePaneInto,
  movePane,
  replacePaneSession,
  type SplitPaneResult,
  splitPane,
} from "./splitLayout";

const TOAST_DURATION_MS = 3200;

const refuse = (message: string) => toast.warning(message, TOAST_DURATION_MS);

function isRunning(...sessionIds: (string | null)[]) {
  const { runningSessionIds } = getDesktopAgentSessionsState();
  return sessionIds.some((id) => id && runningSessionIds.has(id));
}

const sessionOf = (paneId: string) =>
  findLeaf(getAgentSplitLayoutState().layout, paneId)?.sessionId ?? null;

function tellLimit(result: SplitPaneResult) {
  if (result.ok || result.reason !== "max-leaves") return;
  refuse(`最多支持 ${AGENT_SPLIT_MAX_LEAVES} 个分屏，无法再拆分。`);
}

export function dropSession(sessionId: string, targetPaneId: string, zone: DropZone) {
  if (zone !== "center") return tellLimit(splitPane({ targetPaneId, edge: zone, sessionId }));
  if (isRunning(sessionId, sessionOf(targetPaneId))) refuse("流式生成中，无法替换当前会话。");
  else replacePaneSession({ targetPaneId, sessionId });
  focusPane(targetPaneId);
}

/** What has been written and chosen for a new chat moves into the other pane with it. */
function carryNewChat(sourcePaneId: string, targetPaneId: string) {
  moveDesktopComposerDraft(
    desktopComposerDraftKey(sourcePaneId, null),
    desktopComposerDraftKey(targetPaneId, null),
  );
  copyPaneComposer(sourcePaneId, targetPaneId);
  const settings = readSessionLocal({ paneId: sourcePaneId, sessionId: null });
  writeSessionLocal({ paneId: targetPaneId, sessionId: null }, settings);
}

export function dropPane(sourcePaneId: string, targetPaneId: string, zone: DropZone) {
  if (sourcePaneId === targetPaneId) return;
  if (zone !== "center") return tellLimit(movePane({ sourcePaneId, targetPaneId, edge: zone }));
  const sessionId = sessionOf(sourcePaneId);
  if (isRunning(sessionId, sessionOf(targetPaneId))) return refuse("流式生成中，无法合并分屏。");
  stopPane(sourcePaneId);
  if (!sessionId) carryNewChat(sourcePaneId, targetPaneId);
  mergePaneInto({ sourcePaneId, targetPaneId });
}

import { readChat } from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { toast } from "@/renderer/kit/toast";
import { giveUpChat } from "../conversation/conversations";
import type { DropZone } from "./paneDrags";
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

const chatIn = (paneId: string) =>
  findLeaf(getAgentSplitLayoutState().layout, paneId)?.chatId ?? "";
const sessionIn = (paneId: string) => readChat(chatIn(paneId)).sessionId;

function tellLimit(result: SplitPaneResult) {
  if (result.ok || result.reason !== "max-leaves") return;
  refuse(`最多支持 ${AGENT_SPLIT_MAX_LEAVES} 个分屏，无法再拆分。`);
}

export function dropSession(sessionId: string, targetPaneId: string, zone: DropZone) {
  if (zone !== "center") return tellLimit(splitPane({ targetPaneId, edge: zone, sessionId }));
  if (isRunning(sessionId, sessionIn(targetPaneId))) refuse("流式生成中，无法替换当前会话。");
  else replacePaneSession({ targetPaneId, sessionId });
  focusPane(targetPaneId);
}

export function dropPane(sourcePaneId: string, targetPaneId: string, zone: DropZone) {
  if (sourcePaneId === targetPaneId) return;
  if (zone !== "center") return tellLimit(movePane({ sourcePaneId, targetPaneId, edge: zone }));
  if (isRunning(sessionIn(sourcePaneId), sessionIn(targetPaneId))) {
    return refuse("流式生成中，无法合并分屏。");
  }
  giveUpChat(chatIn(sourcePaneId));
  mergePaneInto({ sourcePaneId, targetPaneId });
}

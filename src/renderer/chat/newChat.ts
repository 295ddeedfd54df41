import { changeChat } from "@/renderer/client/chats/chatRecords";
import { focusComposer } from "@/renderer/composer/paneFocus";
import { getAgentSplitLayoutState, replacePaneSession } from "./workspace/splitLayout";

/**
 * Begins a chat in a pane, and answers it. Null stands for the agent with which chats begin, or for whom
 * something waits there already.
 */
export function beginChat(
  agentId: string | null = null,
  targetPaneId = getAgentSplitLayoutState().focusedPaneId,
) {
  const chatId = replacePaneSession({ targetPaneId, sessionId: null });
  changeChat(chatId, ({ chosenAgentId, agent, text, files }) => {
    if (agentId === null && (text || files.length > 0)) return {};
    return {
      chosenAgentId: agentId,
      agent: chosenAgentId === agentId ? agent : null,
      connectionIds: null,
    };
  });
  requestAnimationFrame(focusComposer);
  return chatId;
}

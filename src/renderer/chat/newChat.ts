import { changeChat, isWritten } from "@/renderer/client/chats/chatRecords";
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
  const chatId = replacePaneSession({ targetPaneId, sessionId: null, agentId });
  changeChat(chatId, (chat) => {
    if (agentId === null && isWritten(chat)) return {};
    return {
      chosenAgentId: agentId,
      agent: chat.chosenAgentId === agentId ? chat.agent : null,
      connectionIds: null,
    };
  });
  requestAnimationFrame(focusComposer);
  return chatId;
}

import { useEffect } from "react";
import { useNavigate } from "react-router";
import { changeChat, emptyDraft, readChat } from "@/renderer/client/chats/chatRecords";
import { moveDraft } from "@/renderer/composer/drafts";
import { agentPath } from "../agentAddress";
import { takeDesktopNewChatRequest, useDesktopAgentUi } from "../newChat";
import { type AgentSplitLeaf, replacePaneSession } from "../workspace/splitLayout";

interface NewChatPane {
  pane: AgentSplitLeaf;
  isFocused: boolean;
  /** Ends the running turn, before the pane gets an empty conversation. */
  onLeave(): void;
}

/** Begins new chats in a pane: from its head, with another agent, and from the session rail. */
export function useNewChat({ pane, isFocused, onLeave }: NewChatPane) {
  const { paneId, chatId } = pane;
  const navigate = useNavigate();
  const newChatRequestId = useDesktopAgentUi((state) => state.newChatRequestId);

  /** Answers the new chat. Null stands for the agent with which chats begin. */
  function begin(agentId: string | null) {
    const { sessionId } = readChat(chatId);
    onLeave();
    const newChatId = replacePaneSession({ targetPaneId: paneId, sessionId: null });
    changeChat(newChatId, ({ chosenAgentId, agent }) => ({
      chosenAgentId: agentId,
      agent: chosenAgentId === agentId ? agent : null,
      connectionIds: null,
    }));
    if (isFocused && sessionId) void navigate(agentPath(null));
    return newChatId;
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each request is looked at once
  useEffect(() => {
    if (isFocused && takeDesktopNewChatRequest()) begin(null);
  }, [newChatRequestId, isFocused]);

  return {
    newChat() {
      if (begin(null) === chatId) changeChat(chatId, { ...emptyDraft, doubtful: null });
    },
    /** What has been written is for the other agent then. */
    switchAgent(agentId: string) {
      const newChatId = begin(agentId);
      if (newChatId !== chatId) moveDraft(chatId, newChatId);
    },
  };
}

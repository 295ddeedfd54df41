import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { nameSession, sessionOf, useChat } from "@/renderer/client/chats/chatRecords";
import {
  getDesktopAgentSessionsState,
  leaveRunningSession,
  publishDesktopAgentRunningSession,
} from "@/renderer/client/chats/chatSessionsStore";
import { tellHost } from "@/renderer/client/chats/chatSettings";
import { agentPath } from "../agentAddress";
import { createCloudConversation } from "../conversation/cloudConversation";
import type { PaneConversation } from "../conversation/paneConversation";
import { createLocalCliConversation } from "../localCli/localCliConversation";
import { registerPaneStop, unregisterPaneStop } from "../workspace/paneStops";
import {
  type AgentSplitLeaf,
  findLeaf,
  getAgentSplitLayoutState,
  replacePaneSession,
} from "../workspace/splitLayout";
import { otherHostOf, turnSettings } from "./paneSession";

/** The conversation of the chat that a pane shows. */
export function useConversation(pane: AgentSplitLeaf, kind: PaneConversation["kind"]) {
  const { paneId, chatId } = pane;
  const sessionId = useChat(chatId, sessionOf);
  const navigate = useNavigate();

  function onSession(named: string, before: string | null) {
    getDesktopAgentSessionsState().requestReload();
    if (!before) {
      const namedChatId = nameSession(chatId, named);
      tellHost(namedChatId);
      if (namedChatId === chatId) return;
    }
    const { layout, focusedPaneId } = getAgentSplitLayoutState();
    if (findLeaf(layout, paneId)?.chatId !== chatId) return;
    replacePaneSession({ targetPaneId: paneId, sessionId: named });
    // The address of a new chat follows by itself.
    if (before && focusedPaneId === paneId) void navigate(agentPath(named));
  }

  function create() {
    const owner = { chatId, onSession };
    return kind === "cloud"
      ? createCloudConversation({ ...owner, settings: () => turnSettings(chatId) }, sessionId)
      : createLocalCliConversation({ ...owner, wrongHost: otherHostOf }, sessionId);
  }

  const [shown, setShown] = useState(() => ({ chatId, conversation: create() }));
  const isCurrent =
    shown.chatId === chatId &&
    shown.conversation.kind === kind &&
    shown.conversation.state.get().sessionId === sessionId;
  const { conversation } = isCurrent ? shown : { conversation: create() };
  if (!isCurrent) setShown({ chatId, conversation });

  useEffect(() => {
    conversation.open();
    registerPaneStop(paneId, conversation.stop);
    return () => {
      unregisterPaneStop(paneId);
      conversation.close();
    };
  }, [paneId, conversation]);

  const running = conversation.state.use((state) => state.running);
  useEffect(
    () => () => {
      if (sessionId && conversation.state.get().running) leaveRunningSession(sessionId);
    },
    [sessionId, conversation],
  );
  useEffect(() => {
    publishDesktopAgentRunningSession(sessionId, running);
    return () => publishDesktopAgentRunningSession(sessionId, false);
  }, [sessionId, running]);

  return conversation;
}

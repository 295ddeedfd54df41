import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import {
  leaveRunningSession,
  publishDesktopAgentRunningSession,
} from "@/renderer/client/chats/chatSessionsStore";
import {
  readSessionLocal,
  type SessionLocalEntry,
} from "@/renderer/client/chats/sessionLocalSettings";
import { getPaneComposerStore } from "@/renderer/composer/composerSelections";
import { agentPath } from "../agentAddress";
import { createCloudConversation } from "../conversation/cloudConversation";
import type { PaneConversation } from "../conversation/paneConversation";
import { createLocalCliConversation } from "../localCli/localCliConversation";
import { registerPaneStop, unregisterPaneStop } from "../workspace/paneStops";
import { type AgentSplitLeaf, getAgentSplitLayoutState } from "../workspace/splitLayout";
import { adoptSession, otherHostOf, turnSettings } from "./paneSession";

interface ShownConversation {
  pane: AgentSplitLeaf;
  kind: PaneConversation["kind"];
}

/** The conversation of what a pane shows. Another session, or a new chat, has another one. */
export function useConversation({ pane, kind }: ShownConversation) {
  const { paneId, sessionId } = pane;
  const navigate = useNavigate();

  function create(): PaneConversation {
    let settings: SessionLocalEntry | undefined;
    const owner = {
      id: paneId,
      onSession(named: string, before: string | null) {
        const isAdopted = adoptSession({ pane, kind, settings }, named, before);
        // The address of a new chat follows by itself.
        if (isAdopted && before && getAgentSplitLayoutState().focusedPaneId === paneId) {
          void navigate(agentPath(named));
        }
      },
    };
    if (kind === "cloud") {
      const turn = (id: string | null) => {
        settings = readSessionLocal({ paneId, sessionId: id });
        return turnSettings(paneId, id);
      };
      return createCloudConversation({ ...owner, settings: turn }, sessionId);
    }
    const agentId = () => getPaneComposerStore(paneId).agentProfileId;
    return createLocalCliConversation({ ...owner, agentId, wrongHost: otherHostOf }, sessionId);
  }

  const [shown, setShown] = useState(() => ({ pane, conversation: create() }));
  const isSameChat = sessionId
    ? shown.conversation.state.get().sessionId === sessionId
    : shown.pane === pane;
  const isCurrent = isSameChat && shown.conversation.kind === kind;
  const { conversation } = isCurrent ? shown : { conversation: create() };
  if (!isCurrent) setShown({ pane, conversation });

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

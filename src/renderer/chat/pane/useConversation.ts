import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { publishDesktopAgentRunningSession } from "@/renderer/client/chats/chatSessionsStore";
import { getPaneComposerStore } from "@/renderer/client/chats/composerSelections";
import { registerPaneStop, unregisterPaneStop } from "@/renderer/client/chats/paneStops";
import { getAgentSplitLayoutState } from "@/renderer/client/chats/splitLayout";
import { agentPath } from "../agentAddress";
import { createCloudConversation } from "../conversation/cloudConversation";
import type { PaneConversation, Question } from "../conversation/paneConversation";
import { createLocalCliConversation } from "../localCli/localCliConversation";
import { adoptSession, otherHostOf, turnSettings } from "./paneSession";

interface ShownConversation {
  paneId: string;
  sessionId: string | null;
  kind: PaneConversation["kind"];
  /** The service has taken a question with its files. */
  onSent(question: Question): void;
}

/** The conversation of what a pane shows. Another session, or a new chat, has another one. */
export function useConversation({ paneId, sessionId, kind, onSent }: ShownConversation) {
  const navigate = useNavigate();

  function create(): PaneConversation {
    const pane = {
      id: paneId,
      onSession(named: string, before: string | null) {
        adoptSession(paneId, named, before);
        // The address of a new chat follows by itself.
        if (before && getAgentSplitLayoutState().focusedPaneId === paneId) {
          void navigate(agentPath(named));
        }
      },
    };
    if (kind === "cloud") {
      const settings = (id: string | null) => turnSettings(paneId, id);
      return createCloudConversation({ ...pane, settings, onSent }, sessionId);
    }
    const agentId = () => getPaneComposerStore(paneId).agentProfileId;
    return createLocalCliConversation({ ...pane, agentId, wrongHost: otherHostOf }, sessionId);
  }

  const [current, setConversation] = useState(create);
  const isCurrent = current.kind === kind && current.state.get().sessionId === sessionId;
  const conversation = isCurrent ? current : create();
  if (!isCurrent) setConversation(conversation);

  useEffect(() => {
    conversation.open();
    registerPaneStop(paneId, conversation.stop);
    return () => {
      unregisterPaneStop(paneId);
      conversation.close();
    };
  }, [paneId, conversation]);

  const running = conversation.state.use((state) => state.running);
  useEffect(() => {
    publishDesktopAgentRunningSession(sessionId, running);
    return () => publishDesktopAgentRunningSession(sessionId, false);
  }, [sessionId, running]);

  return { conversation, startAnew: () => setConversation(create()) };
}

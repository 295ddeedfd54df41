import { useEffect } from "react";
import { useNavigate } from "react-router";
import {
  type AgentBootstrap,
  resolveBootstrapLandingAgentId,
} from "@/renderer/client/chats/agentBootstrap";
import { getPaneComposerStore } from "@/renderer/composer/composerSelections";
import {
  clearDesktopComposerDraft,
  desktopComposerDraftKey,
  moveDesktopComposerDraft,
} from "@/renderer/composer/drafts";
import { agentPath } from "../agentAddress";
import { takeDesktopNewChatRequest, useDesktopAgentUi } from "../newChat";
import { replacePaneSession } from "../workspace/splitLayout";

interface NewChatPane {
  paneId: string;
  sessionId: string | null;
  isFocused: boolean;
  bootstrap: AgentBootstrap | undefined;
  /** Ends the running turn, before the pane gets an empty conversation. */
  onLeave(): void;
}

/** Begins new chats in a pane: from its head, with another agent, and from the session rail. */
export function useNewChat({ paneId, sessionId, isFocused, bootstrap, onLeave }: NewChatPane) {
  const navigate = useNavigate();
  const newChatRequestId = useDesktopAgentUi((state) => state.newChatRequestId);
  const landingAgentId = bootstrap ? resolveBootstrapLandingAgentId(bootstrap) : null;
  const paneDraft = desktopComposerDraftKey(paneId, null);

  function begin(agentId: string | null) {
    onLeave();
    getPaneComposerStore(paneId).setAgentProfileId(agentId);
    replacePaneSession({ targetPaneId: paneId, sessionId: null });
    if (isFocused && sessionId) void navigate(agentPath(null));
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: each request is looked at once
  useEffect(() => {
    if (isFocused && takeDesktopNewChatRequest()) begin(landingAgentId);
  }, [newChatRequestId, isFocused]);

  return {
    newChat() {
      if (!sessionId) clearDesktopComposerDraft(paneDraft);
      begin(landingAgentId);
    },
    /** What has been written is for the other agent then. */
    switchAgent(agentId: string) {
      if (sessionId)
        moveDesktopComposerDraft(desktopComposerDraftKey(paneId, sessionId), paneDraft);
      begin(agentId);
    },
  };
}

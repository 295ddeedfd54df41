import { useEffect, useRef } from "react";
import { useNavigate, useParams } from "react-router";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { addressedSessionId, reconcileAgentPageSession } from "./agentAddress";
import { refreshDesktopTools } from "./desktopHost";
import { DesktopAgentChat } from "./pane/DesktopAgentChat";
import { AgentSplitWorkspace } from "./workspace/AgentSplitWorkspace";
import {
  leadToSession,
  useAgentSplitLayout,
  useFocusedChatId,
  useFocusedSessionId,
} from "./workspace/splitLayout";

/**
 * Keeps the address and the session of the focused pane in step, whichever of them moves. Nobody else
 * writes the address of a chat.
 */
function useSessionInAddress() {
  const { sessionId: drawn } = useParams();
  const focused = useFocusedSessionId();
  const paneId = useAgentSplitLayout(({ focusedPaneId }) => focusedPaneId);
  const chatId = useFocusedChatId();
  const agreed = useRef<{ sessionId: string | null; paneId: string; chatId: string }>(undefined);
  const navigate = useNavigate();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new address is a reason to look
  useEffect(() => {
    const addressed = addressedSessionId();
    const before = agreed.current;
    const sessionId = reconcileAgentPageSession(addressed, focused, before?.sessionId);
    agreed.current = { sessionId, paneId, chatId };
    if (sessionId !== focused) leadToSession(sessionId);
    if (sessionId === addressed) return;
    // The way back leads to what the pane has shown before, and not from pane to pane.
    const isNext = before?.paneId === paneId && before.chatId !== chatId;
    void navigate(buildChatPath(sessionId), { replace: !isNext });
  }, [drawn, focused, paneId, chatId, navigate]);
}

/** The chat panes of a signed-in user. */
export function AgentWorkspace() {
  useSessionInAddress();
  useEffect(() => {
    // The user may have changed what the local servers offer in another program.
    const refresh = () => void refreshDesktopTools();
    window.addEventListener("focus", refresh);
    return () => window.removeEventListener("focus", refresh);
  }, []);
  return <AgentSplitWorkspace renderLeaf={(leaf) => <DesktopAgentChat {...leaf} />} />;
}

import { useEffect, useRef } from "react";
import { useNavigate, useParams } from "react-router";
import { publishDesktopAgentActiveSession } from "@/renderer/client/chats/chatSessionsStore";
import { addressedSessionId, agentPath, reconcileAgentPageSession } from "./agentAddress";
import { refreshDesktopTools } from "./desktopHost";
import { DesktopAgentChat } from "./pane/DesktopAgentChat";
import { AgentSplitWorkspace } from "./workspace/AgentSplitWorkspace";
import { setFocusedPaneSession, useFocusedSessionId } from "./workspace/splitLayout";

/** Keeps the address and the session of the focused pane in step, whichever of them moves. */
function useSessionInAddress() {
  const { sessionId: drawn } = useParams();
  const focused = useFocusedSessionId();
  const agreed = useRef<string | null>(undefined);
  const navigate = useNavigate();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new address is a reason to look
  useEffect(() => {
    const addressed = addressedSessionId();
    const sessionId = reconcileAgentPageSession(addressed, focused, agreed.current);
    agreed.current = sessionId;
    if (sessionId !== focused) setFocusedPaneSession(sessionId);
    if (sessionId !== addressed) void navigate(agentPath(sessionId), { replace: true });
  }, [drawn, focused, navigate]);

  useEffect(() => publishDesktopAgentActiveSession(focused), [focused]);
  // On another screen no chat is open.
  useEffect(() => () => publishDesktopAgentActiveSession(null), []);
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

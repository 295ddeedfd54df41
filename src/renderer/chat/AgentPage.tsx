import { useEffect } from "react";
import { useParams } from "react-router";
import { useAuth } from "@/renderer/client/auth";
import { publishDesktopAgentActiveSession } from "@/renderer/client/chatSessionsStore";
import { WorkspaceSignIn } from "@/renderer/client/WorkspaceSignIn";
import { ScreenPlaceholder } from "@/renderer/shell/ScreenPlaceholder";
import { StoredConversation } from "./StoredConversation";

export function AgentPage() {
  const { isSignedIn } = useAuth();
  const { sessionId = null } = useParams();
  useEffect(() => publishDesktopAgentActiveSession(sessionId), [sessionId]);
  if (!isSignedIn) return <WorkspaceSignIn />;
  return sessionId ? <StoredConversation sessionId={sessionId} /> : <ScreenPlaceholder />;
}

import { useAuth } from "@/renderer/client/auth";
import { WorkspaceSignIn } from "@/renderer/client/WorkspaceSignIn";
import { ScreenPlaceholder } from "@/renderer/shell/ScreenPlaceholder";

export function AgentPage() {
  const { isSignedIn } = useAuth();
  return isSignedIn ? <ScreenPlaceholder /> : <WorkspaceSignIn />;
}

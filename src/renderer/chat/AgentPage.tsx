import { useEffect } from "react";
import { useAuth } from "@/renderer/client/session/auth";
import { readStoredUserProfile } from "@/renderer/client/session/profile";
import { WorkspaceSignIn } from "@/renderer/client/session/WorkspaceSignIn";
import { createStore } from "@/renderer/kit/store";

/** The chats are most of the client, so the sign-in screen does not wait for them. */
const workspace = createStore<typeof import("./AgentWorkspace") | null>(null);

const loadWorkspace = async () => workspace.set(await import("./AgentWorkspace"));

// Whoever was signed in when the client ended most likely still is.
if (readStoredUserProfile()) void loadWorkspace();

export function AgentPage() {
  const { isSignedIn } = useAuth();
  const loaded = workspace.use();
  useEffect(() => {
    if (isSignedIn) void loadWorkspace();
  }, [isSignedIn]);

  if (isSignedIn && loaded) return <loaded.AgentWorkspace />;
  return (
    <div className="min-h-0 flex-1 overflow-hidden rounded-sheet bg-background shadow-sheet">
      {!isSignedIn && <WorkspaceSignIn />}
    </div>
  );
}

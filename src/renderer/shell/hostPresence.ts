import { useEffect } from "react";
import { identifyComputer } from "@/renderer/chat/desktopHost";
import { useAuth } from "@/renderer/client/session/auth";

/** Makes this computer present for agents. */
async function bootstrapHostPresence() {
  if (await identifyComputer()) await window.api?.localExecutor.start({ sessionId: null });
}

export function useDesktopHostPresence() {
  const { isSignedIn, loading, tokens } = useAuth();
  const organizationId = tokens?.organizationId;

  // biome-ignore lint/correctness/useExhaustiveDependencies: each organisation has a host of its own
  useEffect(() => {
    if (loading) return;
    if (isSignedIn) {
      bootstrapHostPresence().catch((error) =>
        console.warn("[desktop-host] presence bootstrap failed", error),
      );
    } else {
      // At once, whatever the host still waits for. It may also have a sign-in from an earlier page.
      window.api?.localExecutor
        .setAuth(null)
        .catch((error) => console.warn("[desktop-host] sign-out not passed on", error));
    }
  }, [isSignedIn, loading, organizationId]);
}

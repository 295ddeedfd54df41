import { useEffect } from "react";
import { identifyComputer } from "@/renderer/chat/desktopHost";
import { useAuth } from "@/renderer/client/session/auth";
import { useMember } from "@/renderer/client/session/memberScope";

/** Makes this computer present for agents. */
async function bootstrapHostPresence() {
  if (await identifyComputer()) await window.api?.localExecutor.start({ sessionId: null });
}

export function useDesktopHostPresence() {
  const { loading } = useAuth();
  const member = useMember();

  useEffect(() => {
    if (loading) return;
    if (member) {
      bootstrapHostPresence().catch((error) =>
        console.warn("[desktop-host] presence bootstrap failed", error),
      );
    } else {
      // At once, whatever the host still waits for. It may also have a sign-in from an earlier page.
      window.api?.localExecutor
        .setAuth(null)
        .catch((error) => console.warn("[desktop-host] sign-out not passed on", error));
    }
  }, [member, loading]);
}

import { useEffect } from "react";
import { identifyComputer } from "@/renderer/chat/desktopHost";
import { useAuth } from "@/renderer/client/session/auth";
import { subscribeDesktopOrganizationSwitch } from "@/renderer/client/session/organizations";

/** Makes this computer present for agents. */
async function bootstrapHostPresence() {
  if (await identifyComputer()) await window.api?.localExecutor.start({ sessionId: null });
}

export function useDesktopHostPresence() {
  const { isSignedIn, loading } = useAuth();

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
  }, [isSignedIn, loading]);

  useEffect(
    () =>
      subscribeDesktopOrganizationSwitch(() => {
        bootstrapHostPresence().catch((error) =>
          console.warn("[desktop-host] presence rebind failed", error),
        );
      }),
    [],
  );
}

import { useEffect, useRef } from "react";
import { useAuth, zavikAuth } from "@/renderer/client/auth";
import { zavikConfig } from "@/renderer/client/config";
import { subscribeDesktopOrganizationSwitch } from "@/renderer/client/organizations";
import { inOrder } from "@/renderer/kit/queue";

const setAuth = (auth: Parameters<NonNullable<typeof window.api>["localExecutor"]["setAuth"]>[0]) =>
  window.api?.localExecutor.setAuth(auth);

async function bindHost() {
  const accessToken = await zavikAuth.ensureFreshAccessToken();
  const { organizationId } = await zavikAuth.getTokens();
  if (!accessToken || !organizationId) {
    await setAuth(null);
    return null;
  }
  await setAuth({ accessToken, organizationId, apiBaseUrl: zavikConfig.apiBaseUrl });
  return (await window.api?.localExecutor.ensureHostRegistered()) ?? null;
}

/**
 * Registers this computer under the stored sign-in and organisation; null when one is missing. Runs
 * follow one another, so that the host ends up with what was stored last.
 */
export function registerHost() {
  return inOrder("host-presence", bindHost);
}

/** Makes this computer present for agents. */
export function bootstrapHostPresence() {
  return inOrder("host-presence", async () => {
    if (await bindHost()) await window.api?.localExecutor.start({ sessionId: null });
  });
}

export function useDesktopHostPresence() {
  const { isSignedIn, loading } = useAuth();
  const wasSignedIn = useRef(false);

  useEffect(() => {
    if (loading) return;
    if (isSignedIn) {
      bootstrapHostPresence().catch((error) =>
        console.warn("[desktop-host] presence bootstrap failed", error),
      );
    } else if (wasSignedIn.current) {
      inOrder("host-presence", async () => setAuth(null)).catch((error) =>
        console.warn("[desktop-host] sign-out not passed on", error),
      );
    }
    wasSignedIn.current = isSignedIn;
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

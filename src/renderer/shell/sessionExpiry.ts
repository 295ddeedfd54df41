import { useEffect } from "react";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { renewAfterUnauthorized } from "@/renderer/client/session/renewal";
import { handleSessionExpired } from "@/renderer/client/session/sessionEnd";

const RETRY_MS = 5000;

/** The host waits for a token that works, however long the service takes to give one. */
async function renewForHost(refusedToken: string, scope: AbortSignal) {
  while (!scope.aborted) {
    try {
      const renewed = await renewAfterUnauthorized(refusedToken);
      // A token is refused that has only just come: there is none that works.
      if (!renewed && !scope.aborted) await handleSessionExpired();
      return;
    } catch (error) {
      console.warn("[auth] token not renewed for the host", error);
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  }
}

/** The host has been refused with the token that it was lent: renews it, or ends the session. */
export function useSessionExpiredListener() {
  useEffect(
    () => window.api?.onSessionExpired((token) => void renewForHost(token, memberSignal())),
    [],
  );
}

import { useEffect } from "react";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { renewAfterUnauthorized } from "@/renderer/client/session/renewal";

const RETRY_MS = 5000;

/**
 * The host waits for a token that works, however long the service takes to give one. One that is refused
 * right after it came may not have reached all of the service; only a refused renewal ends the session.
 */
async function renewForHost(refusedToken: string, scope: AbortSignal) {
  while (!scope.aborted) {
    try {
      if (await renewAfterUnauthorized(refusedToken)) return;
    } catch (error) {
      console.warn("[auth] token not renewed for the host", error);
    }
    await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
  }
}

/** The host has been refused with the token that it was lent. */
export function useSessionExpiredListener() {
  useEffect(
    () => window.api?.onSessionExpired((token) => void renewForHost(token, memberSignal())),
    [],
  );
}

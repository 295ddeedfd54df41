import { useEffect } from "react";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { refreshDesktopAccessToken } from "@/renderer/client/session/renewal";
import { handleSessionExpired } from "@/renderer/client/session/sessionEnd";

/** A second report within this time means that the renewed token is refused as well. */
const REPEATED_REPORT_MS = 60_000;
const RETRY_MS = 5000;

/** The host waits for the new token, however long the service takes to give one. */
async function renewForHost(scope: AbortSignal) {
  while (!scope.aborted) {
    try {
      await refreshDesktopAccessToken();
      return;
    } catch (error) {
      console.warn("[auth] token not renewed for the host", error);
      await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
    }
  }
}

/** The host has been refused with the token that it was lent: renews it, or ends the session. */
export function useSessionExpiredListener() {
  useEffect(() => {
    let last: { scope: AbortSignal; at: number } | undefined;
    return window.api?.onSessionExpired(() => {
      const scope = memberSignal();
      const now = performance.now();
      const isRepeated = last?.scope === scope && now - last.at < REPEATED_REPORT_MS;
      last = { scope, at: now };
      void (isRepeated ? handleSessionExpired() : renewForHost(scope));
    });
  }, []);
}

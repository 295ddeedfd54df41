import { useEffect } from "react";
import { refreshDesktopAccessToken } from "@/renderer/client/session/renewal";
import { handleSessionExpired } from "@/renderer/client/session/sessionEnd";

/** A second report within this time means that the renewed token is refused as well. */
const REPEATED_REPORT_MS = 60_000;

/** The host has been refused with the token that it was lent: renews it, or ends the session. */
export function useSessionExpiredListener() {
  useEffect(() => {
    let lastReport = Number.NEGATIVE_INFINITY;
    return window.api?.onSessionExpired(() => {
      const repeated = performance.now() - lastReport < REPEATED_REPORT_MS;
      lastReport = performance.now();
      void (repeated ? handleSessionExpired() : refreshDesktopAccessToken());
    });
  }, []);
}

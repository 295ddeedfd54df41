import { useEffect } from "react";
import { lendToHost } from "@/renderer/client/session/lentSignIn";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { renewAfterUnauthorized } from "@/renderer/client/session/renewal";
import { wait } from "@/renderer/kit/wait";

const PAUSE_MS = 5000;

/**
 * The host does nothing until it is lent a token. Where no other can be had for the one that it was refused,
 * it tries that one again: only just renewed, it may not have reached all of the service. Only a refused
 * renewal ends the session.
 */
async function renewForHost(refusedToken: string) {
  const member = memberSignal();
  const renewed = await renewAfterUnauthorized(refusedToken).catch((error) =>
    console.warn("[auth] token not renewed for the host", error),
  );
  if (!renewed) await wait(PAUSE_MS);
  if (!member.aborted) await lendToHost();
}

/** The host has been refused with the token that it was lent. */
export function useSessionExpiredListener() {
  useEffect(() => window.api?.onSessionExpired((token) => void renewForHost(token)), []);
}

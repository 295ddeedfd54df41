import { decodeOrKeep } from "@/renderer/client/links/localPaths";

/** The session that the address names now; what the router has drawn may be a step behind. */
export function addressedSessionId() {
  const [, sessionId] = /^#\/agent\/([^/?]+)/.exec(window.location.hash) ?? [];
  return sessionId ? decodeOrKeep(sessionId) : null;
}

/**
 * The session that both the address and the focused pane are to name. `agreed` is the one that
 * they named last: whichever of them has left it leads. At first that is the address.
 */
export function reconcileAgentPageSession(
  addressed: string | null,
  focused: string | null,
  agreed: string | null | undefined,
) {
  if (agreed === undefined) return addressed ?? focused;
  if (focused === agreed) return addressed;
  return addressed === agreed ? focused : (focused ?? addressed);
}

import { servicePath } from "@/renderer/client/servicePaths";

/** The address of the agent page with a session in its focused pane. */
export const agentPath = (sessionId: string | null) =>
  sessionId ? servicePath`/agent/${sessionId}` : "/agent";

/** The sessions that the address and the focused pane name; missing before the first look. */
export interface ShownSessions {
  address?: string | null;
  focused?: string | null;
}

type Step = { kind: "none" } | { kind: "set-focus" | "navigate"; sessionId: string | null };

/**
 * What brings the address and the focused pane together again. At first, and when it alone has
 * changed, the address leads; otherwise the pane does.
 */
export function reconcileAgentPageSession(now: ShownSessions, before: ShownSessions): Step {
  const address = now.address ?? null;
  const focused = now.focused ?? null;
  if (address === focused) return { kind: "none" };
  const isFirst = before.address === undefined;
  const onlyAddressChanged = address !== before.address && focused === before.focused;
  if (isFirst ? address : onlyAddressChanged) return { kind: "set-focus", sessionId: address };
  const onlyFocusChanged = focused !== before.focused && address === before.address;
  if (focused || onlyFocusChanged) return { kind: "navigate", sessionId: focused };
  return { kind: "set-focus", sessionId: address };
}

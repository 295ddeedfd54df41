let scope = new AbortController();
const listeners = new Set<() => void>();

/**
 * Lasts as long as one person works in one organisation. What was loaded for it and arrives
 * after its end changes nothing any more.
 */
export const sessionSignal = () => scope.signal;

/** Ends the running scope and begins the next: at a sign-in, a sign-out and a switch. */
export function beginSessionScope() {
  const ended = scope;
  scope = new AbortController();
  ended.abort();
  for (const listener of [...listeners]) listener();
}

export function subscribeSessionScope(listener: () => void) {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

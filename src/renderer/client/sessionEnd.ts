import { removeStoredUserProfile } from "./profile";
import { beginSessionScope } from "./sessionScope";
import { clearSession } from "./tokens";

const authListeners = new Set<() => void>();

/** Tells when somebody has signed in or out, so that the session is read again. */
export function subscribeAuthChange(listener: () => void) {
  authListeners.add(listener);
  return () => {
    authListeners.delete(listener);
  };
}

export function emitAuthChange() {
  for (const listener of [...authListeners]) listener();
}

/** Moves to another screen from outside any screen; the router follows the event. */
function replaceLocation(path: string) {
  history.replaceState({ ...history.state, usr: null }, "", `#${path}`);
  window.dispatchEvent(new PopStateEvent("popstate", { state: history.state }));
}

async function endSession(location: string, refreshToken?: string) {
  if (!(await clearSession(refreshToken))) return;
  removeStoredUserProfile();
  beginSessionScope();
  emitAuthChange();
  replaceLocation(location);
}

/**
 * Ends a session that the service no longer accepts. With its refresh token given, a session that
 * has begun since stays.
 */
export function handleSessionExpired(refreshToken?: string) {
  return endSession("/agent?expired=1", refreshToken);
}

/** Ends the session because the user has signed out. */
export function forceSignedOutAndRedirect() {
  return endSession("/agent");
}

const needsNoSession = (pathname: string) =>
  pathname === "/agent" || pathname.startsWith("/agent/") || pathname === "/settings";

/** Where a signed-out user on this path belongs; null to stay. The expiry notice comes along. */
export function resolveSignedOutNavigation(pathname: string, search: string) {
  if (needsNoSession(pathname)) return null;
  const expired = new URLSearchParams(search).get("expired");
  return { pathname: "/agent", search: expired === null ? "" : `?expired=${expired}` };
}

import { beginMemberScope, currentMember } from "./memberScope";
import { writeStoredUserProfile } from "./profile";
import { clearSession } from "./tokens";

/** Moves to another screen from outside any screen; the router follows the event. */
function replaceLocation(path: string) {
  history.replaceState({ ...history.state, usr: null }, "", `#${path}`);
  window.dispatchEvent(new PopStateEvent("popstate", { state: history.state }));
}

function leaveSession(path: string) {
  writeStoredUserProfile(null);
  // Before the screens hear of it: they would find a way of their own.
  replaceLocation(path);
  beginMemberScope(null);
}

/**
 * Ends a session that the service no longer accepts. With its refresh token given, a session that
 * has begun since stays.
 */
export async function handleSessionExpired(refreshToken?: string) {
  if (await clearSession(refreshToken)) leaveSession("/agent?expired=1");
}

/** Ends this session because the user has signed out. */
export async function forceSignedOutAndRedirect(refreshToken: string | null) {
  if (await clearSession(refreshToken ?? undefined)) leaveSession("/agent");
  // The service was quicker to end it, which is no news to the user.
  else if (!currentMember()) replaceLocation("/agent");
}

const needsNoSession = (pathname: string) =>
  pathname === "/agent" || pathname.startsWith("/agent/") || pathname === "/settings";

/** Where a signed-out user on this path belongs; null to stay. The expiry notice comes along. */
export function resolveSignedOutNavigation(pathname: string, search: string) {
  if (needsNoSession(pathname)) return null;
  const expired = new URLSearchParams(search).get("expired");
  return { pathname: "/agent", search: expired === null ? "" : `?expired=${expired}` };
}

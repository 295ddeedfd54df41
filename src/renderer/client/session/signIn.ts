import { inTime } from "../patience";
import { fetchApiJson } from "../requests";
import { beginMemberScope, memberOf } from "./memberScope";
import { type DesktopUserProfile, writeStoredUserProfile } from "./profile";
import { forceSignedOutAndRedirect } from "./sessionEnd";
import { type DesktopAuthTokens, getTokens, setSession } from "./tokens";

/** How long a sign-out waits for the service to hear of it. */
const LOGOUT_TIMEOUT_MS = 5000;

export async function applyDesktopSession(
  session: DesktopAuthTokens & { user: DesktopUserProfile | null },
) {
  const { user, ...tokens } = session;
  await setSession(tokens);
  if (user) writeStoredUserProfile(user);
  beginMemberScope(memberOf(tokens));
}

/**
 * Signs in through the system browser; settles when the user has come back from it, or has asked for
 * another page.
 */
export async function completeBrowserLogin() {
  const login = await window.api?.startBrowserLogin();
  if (login === null) return;
  if (!login?.accessToken || !login.refreshToken || !login.expiresAt || !login.sessionId) {
    throw new Error("浏览器登录未返回有效会话，请重启 Desktop 后重试。");
  }
  const { user, organizationName, organizations } = login;
  await applyDesktopSession({
    accessToken: login.accessToken,
    refreshToken: login.refreshToken,
    organizationId: login.activeOrganizationId,
    expiresAt: login.expiresAt,
    sessionId: login.sessionId,
    user: user && { ...user, organizationName, organizations },
  });
}

async function logoutRuntimeSession({ accessToken, refreshToken }: DesktopAuthTokens) {
  if (!accessToken || !refreshToken) return;
  const request = { method: "POST", body: JSON.stringify({ refreshToken }) };
  const logout = fetchApiJson("/v1/auth/logout", { accessToken }, request).catch(() => undefined);
  await inTime(logout, LOGOUT_TIMEOUT_MS);
}

/** Ends the session here in any case, and at the service when it can be reached. */
export async function signOut() {
  const session = await getTokens();
  await logoutRuntimeSession(session);
  await forceSignedOutAndRedirect(session.refreshToken);
}

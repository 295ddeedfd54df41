import { inOrder } from "@/renderer/kit/queue";

/** The sign-in session as the host's secure store keeps it. */
export interface DesktopAuthTokens {
  accessToken: string | null;
  refreshToken: string | null;
  /** The selected organisation, sent with every call. */
  organizationId: string | null;
  expiresAt: string | null;
  sessionId: string | null;
}

const KEYS: Record<keyof DesktopAuthTokens, string> = {
  accessToken: "zavik.desktop.accessToken",
  refreshToken: "zavik.desktop.refreshToken",
  organizationId: "zavik.desktop.organizationId",
  expiresAt: "zavik.desktop.expiresAt",
  sessionId: "zavik.desktop.sessionId",
};

/** Reads the session afresh. Outside the client nobody is signed in. */
export async function getTokens(): Promise<DesktopAuthTokens> {
  const store = window.api?.secureStore;
  const read = (key: string) => store?.get(key) ?? null;
  const [accessToken, refreshToken, organizationId, expiresAt, sessionId] = await Promise.all([
    read(KEYS.accessToken),
    read(KEYS.refreshToken),
    read(KEYS.organizationId),
    read(KEYS.expiresAt),
    read(KEYS.sessionId),
  ]);
  return { accessToken, refreshToken, organizationId, expiresAt, sessionId };
}

async function write(session: Partial<DesktopAuthTokens>) {
  const store = window.api?.secureStore;
  if (!store) throw new Error("Desktop secureStore 不可用，请重启 Zavik Desktop");
  await Promise.all(
    Object.entries(session).map(([member, value]) => {
      const key = KEYS[member as keyof DesktopAuthTokens];
      const required = key === KEYS.accessToken || key === KEYS.refreshToken;
      return value || required ? store.set(key, value ?? "") : store.delete(key);
    }),
  );
}

const SESSION_RECORD = "session";

export function setSession(session: DesktopAuthTokens) {
  return inOrder(SESSION_RECORD, () => write(session));
}

/**
 * Changes members of the session that began with this refresh token. Answers false, and stores
 * nothing, when the user has signed out or in anew since.
 */
export function updateSession(refreshToken: string, change: Partial<DesktopAuthTokens>) {
  return inOrder(SESSION_RECORD, async () => {
    const stored = await getTokens();
    if (stored.refreshToken !== refreshToken) return false;
    await write(change);
    return true;
  });
}

/**
 * Removes the session, or with a refresh token only the session that it belongs to. Answers
 * whether there was such a session.
 */
export function clearSession(refreshToken?: string) {
  return inOrder(SESSION_RECORD, async () => {
    const stored = await getTokens();
    if (refreshToken && stored.refreshToken !== refreshToken) return false;
    await window.api?.secureStore.clearAuth();
    return Boolean(stored.accessToken || stored.refreshToken);
  });
}

/** Without a readable expiry a token is good until the service refuses it: no renewal may bring one. */
export function isAccessTokenFresh(expiresAt: string | null) {
  return !(Date.parse(expiresAt ?? "") <= Date.now());
}

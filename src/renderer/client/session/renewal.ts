import { zavikConfig } from "@/bridge/serviceAddresses";
import {
  buildAuthHeaders,
  DesktopHttpError,
  mainFetchJson,
  type ServiceCredentials,
} from "../http";
import { askPatiently } from "../patience";
import { lendToHost } from "./lentSignIn";
import { memberSignal } from "./memberScope";
import { handleSessionExpired } from "./sessionEnd";
import { getTokens, isAccessTokenFresh, updateSession } from "./tokens";

interface RenewalReply {
  accessToken: string;
  expiresAt?: string | null;
}

/** Whether the service says no. Any other status comes from what stands before it, or passes. */
const isRefusal = (error: unknown) => error instanceof DesktopHttpError && error.status === 401;

function requestRenewal(refreshToken: string, headers: Record<string, string>) {
  const url = `${zavikConfig.apiBaseUrl}/v1/auth/refresh`;
  const request = { method: "POST", headers, body: JSON.stringify({ refreshToken }) };
  return askPatiently(async () => {
    const reply = await mainFetchJson<RenewalReply | undefined>(url, request);
    if (!reply?.accessToken) throw new Error("The service renewed the session without a token");
    return reply;
  }, isRefusal);
}

/** The newest token and when it came. */
let latest: { accessToken: string; at: number } | undefined;

/** Answers the new token, or null when the user has signed out or in anew meanwhile. */
async function storeRenewal(refreshToken: string, { accessToken, expiresAt = null }: RenewalReply) {
  // Only by a clock that is ahead has a new token ended already. Its real end, the service will tell.
  const end = isAccessTokenFresh(expiresAt) ? expiresAt : null;
  const stored = await updateSession(refreshToken, { accessToken, expiresAt: end });
  if (!stored) return null;
  latest = { accessToken, at: Date.now() };
  lendToHost().catch((error) =>
    console.warn("[auth] the host did not take the renewed token", error),
  );
  return accessToken;
}

async function performRefresh(): Promise<string | null> {
  const { accessToken, refreshToken } = await getTokens();
  if (!refreshToken) {
    if (accessToken) await handleSessionExpired();
    return null;
  }
  try {
    const reply = await requestRenewal(refreshToken, { "Content-Type": "application/json" });
    return await storeRenewal(refreshToken, reply);
  } catch (error) {
    if (!isRefusal(error)) throw error;
    await handleSessionExpired(refreshToken);
    return null;
  }
}

let running: Promise<string | null> | undefined;

/**
 * Renews the access token after the service has refused it; calls that need it at the same time
 * share one renewal. Null means that the service has refused that, too, and the session has ended.
 * Without a usable answer the renewal fails, and the session stays.
 */
function refreshDesktopAccessToken() {
  running ??= performRefresh().finally(() => {
    running = undefined;
  });
  return running;
}

/** A token that is refused so soon after it came is not refused for its age. */
const NEW_TOKEN_MS = 60_000;

/** By the clock that goes on in a sleep. One that has been set back tells nothing of an age. */
const isNew = (accessToken: string | null) =>
  accessToken === latest?.accessToken && Math.abs(Date.now() - latest.at) < NEW_TOKEN_MS;

/**
 * The token with which a call that was answered with 401 is worth another try; null when there is
 * none. The stored expiry says nothing here, since the computer's clock may be behind.
 */
export async function renewAfterUnauthorized(sentToken: string | null) {
  const { accessToken } = await getTokens();
  if (accessToken !== sentToken) return accessToken;
  return isNew(accessToken) ? null : refreshDesktopAccessToken();
}

/** Runs a call and, when its token is refused, once more with a new one. */
export async function withUnauthorizedRetry<Reply>(
  credentials: ServiceCredentials,
  call: (credentials: ServiceCredentials) => Promise<Reply>,
): Promise<Reply> {
  const scope = memberSignal();
  try {
    return await call(credentials);
  } catch (error) {
    const isUnauthorized = error instanceof DesktopHttpError && error.status === 401;
    // Whoever works here now has not made the call.
    if (!isUnauthorized || scope.aborted) throw error;
    const accessToken = await renewAfterUnauthorized(credentials.accessToken);
    if (!accessToken || scope.aborted) throw error;
    return call({ ...credentials, accessToken });
  }
}

async function renewStale(refreshToken: string) {
  try {
    const headers = buildAuthHeaders({ accessToken: refreshToken });
    return await storeRenewal(refreshToken, await requestRenewal(refreshToken, headers));
  } catch (error) {
    if (!(error instanceof DesktopHttpError && error.status === 401)) throw error;
    return refreshDesktopAccessToken();
  }
}

/** By refresh token: a screen makes several calls at once, and one renewal serves them all. */
const renewals = new Map<string, ReturnType<typeof renewStale>>();

/** An access token for a call that is about to be made; null when signed out. */
export async function ensureFreshAccessToken(): Promise<string | null> {
  const { accessToken, refreshToken, expiresAt } = await getTokens();
  if (!accessToken || !refreshToken || isAccessTokenFresh(expiresAt)) return accessToken;
  const renewal =
    renewals.get(refreshToken) ??
    renewStale(refreshToken).finally(() => renewals.delete(refreshToken));
  renewals.set(refreshToken, renewal);
  return renewal;
}

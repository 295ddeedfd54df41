import { zavikConfig } from "../config";
import { buildAuthHeaders, DesktopHttpError, mainFetchJson } from "../http";
import { lendToHost } from "./lentSignIn";
import { handleSessionExpired } from "./sessionEnd";
import { getTokens, isAccessTokenFresh, updateSession } from "./tokens";

interface RenewalReply {
  accessToken: string;
  expiresAt?: string;
}

/** A status that says nothing about the session, only that the service is not well. */
export function isPassingStatus(status: number) {
  return status >= 500 || status === 408 || status === 429;
}

async function requestRenewal(refreshToken: string, headers: Record<string, string>) {
  const url = `${zavikConfig.apiBaseUrl}/v1/auth/refresh`;
  const body = JSON.stringify({ refreshToken });
  const reply = await mainFetchJson<RenewalReply | undefined>(url, {
    method: "POST",
    headers,
    body,
  });
  if (!reply?.accessToken) throw new Error("The service renewed the session without a token");
  return reply;
}

/** Answers the new token, or null when the user has signed out or in anew meanwhile. */
async function storeRenewal(refreshToken: string, { accessToken, expiresAt }: RenewalReply) {
  const stored = await updateSession(refreshToken, { accessToken, expiresAt: expiresAt ?? null });
  if (!stored) return null;
  lendToHost(accessToken).catch((error) =>
    console.warn("[auth] the host did not take the renewed token", error),
  );
  return accessToken;
}

async function performRefresh(): Promise<string | null> {
  const { refreshToken } = await getTokens();
  if (!refreshToken) {
    await handleSessionExpired();
    return null;
  }
  try {
    const reply = await requestRenewal(refreshToken, { "Content-Type": "application/json" });
    return await storeRenewal(refreshToken, reply);
  } catch (error) {
    const refused = error instanceof DesktopHttpError && !isPassingStatus(error.status);
    if (refused) await handleSessionExpired(refreshToken);
    return null;
  }
}

let running: Promise<string | null> | undefined;

/**
 * Renews the access token after the service has refused it; calls that need it at the same time
 * share one renewal. Null means that there is no new token: when the service refused the renewal,
 * the session has ended; when it gave no usable answer, the session stays.
 */
export function refreshDesktopAccessToken() {
  running ??= performRefresh().finally(() => {
    running = undefined;
  });
  return running;
}

/**
 * A new token for a call that was answered with 401; null when the one it was sent with has not
 * expired, so that something else must be wrong.
 */
export async function renewAfterUnauthorized(sentToken: string | null) {
  const isFresh = sentToken && isAccessTokenFresh((await getTokens()).expiresAt);
  return isFresh ? null : refreshDesktopAccessToken();
}

/** Runs a call and, when it fails only because its token had expired, once more with a new one. */
export async function withUnauthorizedRetry<Result>(
  run: (accessToken: string) => Promise<Result>,
  accessToken: string,
): Promise<Result> {
  try {
    return await run(accessToken);
  } catch (error) {
    if (!(error instanceof DesktopHttpError) || error.status !== 401) throw error;
    const renewed = await renewAfterUnauthorized(accessToken);
    if (!renewed) throw error;
    return run(renewed);
  }
}

/** An access token for a call that is about to be made; null when signed out. */
export async function ensureFreshAccessToken(): Promise<string | null> {
  const { accessToken, refreshToken, expiresAt } = await getTokens();
  if (!accessToken || !refreshToken || isAccessTokenFresh(expiresAt)) return accessToken;
  const reply = await withUnauthorizedRetry(
    (token) => requestRenewal(refreshToken, buildAuthHeaders({ accessToken: token })),
    refreshToken,
  );
  return storeRenewal(refreshToken, reply);
}

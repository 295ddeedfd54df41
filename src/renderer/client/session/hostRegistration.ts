import { zavikConfig } from "../config";
import { desktopAuth } from "./auth";

/**
 * Registers this computer under the stored sign-in and organisation; null when one is missing.
 * The host gets them as soon as they have been read, so that of several runs side by side the one
 * with the newest sign-in reaches it last.
 */
export async function registerHost() {
  const host = window.api?.localExecutor;
  const auth = await desktopAuth();
  const organizationId = auth?.organizationId;
  if (!organizationId) {
    await host?.setAuth(null);
    return null;
  }
  const { accessToken } = auth;
  await host?.setAuth({ accessToken, organizationId, apiBaseUrl: zavikConfig.apiBaseUrl });
  return (await host?.ensureHostRegistered()) ?? null;
}

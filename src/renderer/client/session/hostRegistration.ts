import { lendToHost } from "./lentSignIn";
import { ensureFreshAccessToken } from "./renewal";

/**
 * Registers this computer under the stored sign-in and organisation; null when one is missing.
 * The host gets them as soon as they have been read, so that of several runs side by side the one
 * with the newest sign-in reaches it last.
 */
export async function registerHost() {
  const host = window.api?.localExecutor;
  await ensureFreshAccessToken();
  if (await lendToHost()) return (await host?.ensureHostRegistered()) ?? null;
  await host?.setAuth(null);
  return null;
}

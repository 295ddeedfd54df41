import { inOrder } from "@/renderer/kit/queue";
import { desktopAuth } from "./auth";
import { zavikConfig } from "./config";

/** Lends the host the stored sign-in, and has it registered under that. */
export async function bindHost() {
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

/** What the page has the host do about its presence; one thing after another. */
export const inHostOrder = <Result>(run: () => Promise<Result>) => inOrder("host-presence", run);

/**
 * Registers this computer under the stored sign-in and organisation; null when one is missing. Runs
 * follow one another, so that the host ends up with what was stored last.
 */
export function registerHost() {
  return inHostOrder(bindHost);
}

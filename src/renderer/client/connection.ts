import { zavikConfig } from "@/bridge/serviceAddresses";
import { createStore } from "@/renderer/kit/store";

/** A status that says nothing of what was asked, only that the service is not well. */
export function isPassingStatus(status: number) {
  return status >= 500 || status === 408 || status === 429;
}

const connected = createStore(true);

/**
 * Whether the service can be reached, for all screens: whether the last request had an answer, be it
 * a failure. The inbox makes one every few seconds. The system knows only of its own connection.
 */
export const useIsConnected = connected.use;

/** One request that fails for good is not to be repeated as often as others succeed. */
const CALM_MS = 5000;

let isAwaited = false;
let lastBack = Number.NEGATIVE_INFINITY;

/**
 * Hears of every request to the service. What has failed for want of a connection waits for the event
 * with which the system tells of its return. It tells of no restarted service, VPN or proxy, so there
 * the next answer counts as the same.
 */
export function noticeReply(url: string, status?: number) {
  const { apiBaseUrl, webBaseUrl } = zavikConfig;
  if (!url.startsWith(apiBaseUrl) && !url.startsWith(webBaseUrl)) return;
  connected.set(Boolean(status));
  if (status === undefined || isPassingStatus(status)) {
    isAwaited = true;
  } else if (isAwaited && performance.now() - lastBack >= CALM_MS) {
    isAwaited = false;
    lastBack = performance.now();
    window.dispatchEvent(new Event("online"));
  }
}

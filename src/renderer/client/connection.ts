import { zavikConfig } from "@/bridge/serviceAddresses";
import { createStore } from "@/renderer/kit/store";
import { untilVisible } from "@/renderer/kit/visibility";
import { wait } from "@/renderer/kit/wait";

/** A status that says nothing of what was asked, only that the service is not well. */
export function isPassingStatus(status: number) {
  return status >= 500 || status === 408 || status === 429;
}

const connected = createStore(true);

/** Whether the service is there, for all screens. The system knows only of its own connection. */
export const useIsConnected = connected.use;

/** For what waits without a screen. Unlike "online", it comes only once the whole service has been away. */
export const subscribeReturn = (onReturn: () => void) =>
  connected.subscribe(() => {
    if (connected.get()) onReturn();
  });

/** The least time between two returns of the service, at each of which all that has failed is repeated. */
const CALM_MS = 5000;

/** Nobody has answered, or a gateway in the service's place. */
const isUnserved = (status?: number) => status === undefined || status >= 500;

/** From a train, four round trips come before the first word of an answer. */
const ANSWER_MS = 10_000;

let search: Promise<void> | undefined;

/** Asks the service for its version, again and again until that or any other request is answered. */
export function lookForService() {
  search ??= askForService().finally(() => {
    search = undefined;
  });
  return search;
}

async function askForService() {
  const question = { url: `${zavikConfig.apiBaseUrl}/v1/version`, limitMs: ANSWER_MS };
  do {
    const reply = await window.api?.netFetch(question).catch(() => undefined);
    if (!isUnserved(reply?.status)) {
      noticeReply(question.url, reply?.status);
    } else {
      connected.set(false);
      await wait(CALM_MS);
      // Behind other windows, the next look for notifications finds out as well.
      await untilVisible();
    }
  } while (!connected.get());
}

/** Something has failed for want of a connection. */
let isAwaited = false;
let lastBack = Number.NEGATIVE_INFINITY;

const LONGEST_PAUSE_MS = 60_000;
let pause = CALM_MS;
let isLookingLater = false;

/**
 * What fails right after a return waits for the next one, and maybe nobody else asks the service for
 * long. It may also fail for good, and is repeated ever more rarely.
 */
async function lookLater() {
  if (isLookingLater) return;
  isLookingLater = true;
  await wait(pause);
  await untilVisible();
  isLookingLater = false;
  pause = Math.min(2 * pause, LONGEST_PAUSE_MS);
  if (isAwaited) void lookForService();
}

/**
 * Hears of every request to the service. One that fails may be the only one, so that another tells
 * whether the service has gone.
 *
 * What has failed for want of a connection waits for the event with which the system tells of its
 * return. It tells of no restarted service, VPN or proxy, so there the next answer counts as the same.
 */
export function noticeReply(url: string, status?: number) {
  const { apiBaseUrl, webBaseUrl } = zavikConfig;
  if (!url.startsWith(apiBaseUrl) && !url.startsWith(webBaseUrl)) return;
  if (isUnserved(status)) void lookForService();
  else connected.set(true);
  if (status === undefined || isPassingStatus(status)) {
    isAwaited = true;
    if (performance.now() - lastBack < CALM_MS) void lookLater();
  } else if (isAwaited && performance.now() - lastBack >= CALM_MS) {
    if (performance.now() - lastBack > 2 * LONGEST_PAUSE_MS) pause = CALM_MS;
    isAwaited = false;
    lastBack = performance.now();
    window.dispatchEvent(new Event("online"));
  }
}

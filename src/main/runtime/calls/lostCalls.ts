import { setTimeout as wait } from "node:timers/promises";
import { isAsked } from "../permissions/cloudApprovals";
import { knownHostIdentity, requireHostIdentity } from "../registration";
import { failureText } from "../secrets";
import { RETRY_MS } from "../service";
import { awaitedCalls } from "../serviceChats";
import { callsInHand, hasCome } from "./calls";
import { openCallsOf, rememberCall, reportFailedCall } from "./openCalls";

const LOST =
  "连接中断，这次调用没有到达本机，没有执行 / The connection broke before this call had reached the computer. It has not run";

/** Of a call that has come, or was to come, this computer could not tell how it has ended. */
const UNKNOWN =
  "连接中断，无法确定这次调用是否已执行 / The connection broke, and it is unknown whether this call has run";

/**
 * A call that is only late has come by then. And as each poll that fails begins the search anew, a service
 * that answers none is not asked for chats as well.
 */
const PAUSE_MS = 1.5 * RETRY_MS;
const LONGEST_PAUSE_MS = 60_000;

/** A turn that the page has begun with a coding agent. The service does not tell which call brings it. */
export function expectCall(requestId: string): void {
  const identity = knownHostIdentity();
  if (!identity || !requestId || hasCome(requestId)) return;
  const { personId, organizationId, apiBaseUrl } = identity;
  rememberCall(requestId, { personId, organizationId, apiBaseUrl });
}

async function search(signal: AbortSignal, signedOut: AbortSignal) {
  const identity = await requireHostIdentity();
  let missingBefore: string[] = [];
  let pause = PAUSE_MS;
  for (;;) {
    await wait(pause, undefined, { signal });
    const inHand = callsInHand();
    const awaited = await awaitedCalls(identity, signal).catch(() => null);
    signal.throwIfAborted();
    pause = awaited ? PAUSE_MS : Math.min(2 * pause, LONGEST_PAUSE_MS);
    if (!awaited) continue;
    const remembered = openCallsOf(identity);
    const missing = [...new Set([...awaited, ...remembered])].filter(
      (callId) => !inHand.has(callId) && !isAsked(callId),
    );
    const lost = missing.filter((callId) => missingBefore.includes(callId));
    for (const requestId of lost) {
      const text = remembered.includes(requestId) ? UNKNOWN : LOST;
      reportFailedCall(identity, requestId, text, signedOut).catch((error) =>
        console.warn("[local-executor] lost call not told", failureText(error)),
      );
    }
    if (lost.length === missing.length) return;
    missingBefore = missing;
  }
}

let searching = new AbortController();

/**
 * The service sends a call once, and the answer that brought it may have got lost. What chats wait for,
 * and neither this computer nor its user has heard of, is told as not run, and what was remembered here
 * as unknown: nobody else would do so, and the chats would wait for minutes.
 */
export function searchLostCalls(signedOut: AbortSignal): void {
  searching.abort();
  searching = new AbortController();
  const signal = AbortSignal.any([searching.signal, signedOut]);
  search(signal, signedOut).catch(() => {});
}

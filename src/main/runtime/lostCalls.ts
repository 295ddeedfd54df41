import { setTimeout as wait } from "node:timers/promises";
import { callsInHand } from "./calls";
import { isAsked } from "./permissions/cloudApprovals";
import { requireHostIdentity } from "./registration";
import { failureText } from "./secrets";
import { postResult, RETRY_MS } from "./service";
import { awaitedCalls } from "./serviceChats";

const LOST =
  "连接中断，这次调用没有到达本机，没有执行 / The connection broke before this call had reached the computer. It has not run";

/**
 * A call that is only late has come by then. And a service that refuses the next question for work, too,
 * is not asked this besides.
 */
const PAUSE_MS = 1.5 * RETRY_MS;
const MOST_LOOKS = 5;

async function search(signal: AbortSignal, signedOut: AbortSignal) {
  const identity = await requireHostIdentity();
  let missingBefore: string[] = [];
  for (let looks = 0; looks < MOST_LOOKS; looks += 1) {
    await wait(PAUSE_MS, undefined, { signal });
    const inHand = callsInHand();
    const awaited = await awaitedCalls(identity, signal).catch(() => null);
    signal.throwIfAborted();
    if (!awaited) continue;
    const missing = awaited.filter((callId) => !inHand.has(callId) && !isAsked(callId));
    const lost = missing.filter((callId) => missingBefore.includes(callId));
    for (const requestId of lost) {
      postResult(identity, { requestId, ok: false, text: LOST }, signedOut).catch((error) =>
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
 * and neither this computer nor its user has heard of, is told as not run: nobody else would do so, and
 * the chats would wait for minutes.
 */
export function searchLostCalls(signedOut: AbortSignal): void {
  searching.abort();
  searching = new AbortController();
  const signal = AbortSignal.any([searching.signal, signedOut]);
  search(signal, signedOut).catch(() => {});
}

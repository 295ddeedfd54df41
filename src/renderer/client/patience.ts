import { untilVisible } from "@/renderer/kit/visibility";
import { wait } from "@/renderer/kit/wait";
import { isRetryableDesktopFetchError } from "./errors";
import { DesktopHttpError } from "./http";
import { memberSignal } from "./session/memberScope";

const RETRY_DELAYS_MS = [400, 1200];

/** A service that is not well may be again a moment later, so it is asked three times. */
export async function askPatiently<Answer>(
  ask: () => Promise<Answer>,
  isFinal: (error: unknown) => boolean,
  [delay, ...laterDelays] = RETRY_DELAYS_MS,
): Promise<Answer> {
  try {
    return await ask();
  } catch (error) {
    if (delay === undefined || isFinal(error)) throw error;
    await wait(delay);
    return askPatiently(ask, isFinal, laterDelays);
  }
}

/** Whoever has waited this long for a silent service is not kept waiting for a second call. */
const PATIENCE_MS = 10_000;

/** Tells whether there is still time for another call. */
export function startPatience() {
  const begun = performance.now();
  return () => performance.now() - begun < PATIENCE_MS;
}

/**
 * Reads a record as it is by now, for a change to be laid on: laid on an older one, it would undo what
 * others have changed since.
 */
export function readNow<Value>(read: () => Promise<Value>) {
  const hasTime = startPatience();
  return askPatiently(read, (error) => !isRetryableDesktopFetchError(error) || !hasTime());
}

const AGAIN_MS = 5000;

/**
 * Gives an order on which somebody relies until the service takes or refuses it, also out of their sight.
 * `untilNext` holds up further tries.
 */
export async function insist<Answer>(
  order: () => Promise<Answer>,
  untilNext?: (member: AbortSignal) => Promise<void>,
): Promise<Answer> {
  const member = memberSignal();
  for (;;) {
    try {
      return await order();
    } catch (error) {
      if (member.aborted || !isRetryableDesktopFetchError(error)) throw error;
    }
    await new Promise((resolve) => {
      setTimeout(resolve, AGAIN_MS);
      window.addEventListener("online", resolve, { once: true, signal: member });
    });
    await untilNext?.(member);
    member.throwIfAborted();
  }
}

/** Asks what somebody waits to know until there is an answer, for as long as they can see it. */
export const askUntilAnswered = <Answer>(ask: () => Promise<Answer>) => insist(ask, untilVisible);

/** What would only be of help is done without when the service refuses to tell it. */
export const unlessRefused = <Answer>(answer: Promise<Answer>) =>
  answer.catch((error: unknown) => {
    if (!(error instanceof DesktopHttpError)) throw error;
    return undefined;
  });

/** What would only be of help is done without when it takes too long to come. */
export const inTime = <Answer>(answer: Promise<Answer>, limitMs: number) =>
  Promise.race([answer, wait(limitMs)]);

const LONGEST_OPENING_MS = 2000;

/** Lets an edit begin with what others have written by now, unless that takes too long to come. */
export const reloadInTime = <Value>(reload: () => Promise<Value>) =>
  inTime(reload(), LONGEST_OPENING_MS);

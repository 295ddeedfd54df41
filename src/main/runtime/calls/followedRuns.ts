import { setTimeout as wait } from "node:timers/promises";
import { type JsonObject, objectsOf, textOf } from "../json";
import { hearingSignal, ServiceError } from "../service";
import { readChat } from "../serviceChats";
import type { Invocation } from "./invocation";
import { STOPPED } from "./stoppedTurns";

const FIRST_LOOK_MS = 2000;
const LONGEST_PAUSE_MS = 30_000;

/**
 * Waits for as long as the limit, but no longer than the service can be heard: after a sleep, for instance, it
 * may have ended runs of which this computer will never hear.
 */
const untilNextLook = (limitMs: number, signal: AbortSignal) =>
  wait(limitMs, undefined, { signal: AbortSignal.any([signal, hearingSignal()]) }).catch(() =>
    signal.throwIfAborted(),
  );

/**
 * Aborts when the run that has made a call ends before it: the user has stopped it on another device,
 * or the service has given it up while this computer slept. It tells nobody but the chat.
 */
export function followRun(
  { requestId, sessionId, scope }: Pick<Invocation, "requestId" | "sessionId" | "scope">,
  answered: AbortSignal,
) {
  const over = new AbortController();
  let run: string | undefined;

  const isCall = ({ toolCallId }: JsonObject) => toolCallId === requestId;

  /** Answers whether the next look can wait longer. */
  async function look(): Promise<boolean> {
    try {
      const chat = await readChat(scope, sessionId ?? "", answered);
      const answer = chat.messages.find(({ parts }) => objectsOf(parts).some(isCall));
      const hasEnded = ["done", "stopped", "error"].includes(textOf(answer?.streamStatus));
      if (hasEnded || (run && chat.run !== run)) over.abort(STOPPED);
      run = chat.run;
      return true;
    } catch (error) {
      // A service that refuses to tell will do so again. One that is not there may come back any moment.
      return error instanceof ServiceError && error.status < 500;
    }
  }

  async function follow() {
    let pause = FIRST_LOOK_MS;
    while (sessionId && !over.signal.aborted) {
      await untilNextLook(pause, answered);
      pause = (await look()) ? Math.min(pause * 1.5, LONGEST_PAUSE_MS) : FIRST_LOOK_MS;
    }
  }
  follow().catch(() => {});
  return {
    over: over.signal,
    /** Before a call begins that has waited for others. */
    lookAgain: async () => void (run !== undefined && (await look())),
  };
}

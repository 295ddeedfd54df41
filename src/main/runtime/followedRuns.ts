import { EventEmitter, once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import type { Invocation } from "./invocation";
import { type JsonObject, objectsOf, textOf } from "./json";
import { readChat } from "./serviceChats";
import { STOPPED } from "./stoppedTurns";

const FIRST_LOOK_MS = 2000;
const LONGEST_PAUSE_MS = 30_000;

const absences = new EventEmitter().setMaxListeners(0);

/** The service may have ended runs of which this computer has not heard, nor will hear. */
export const noticeAbsence = (): void => void absences.emit("end");

/**
 * Aborts when the run that has made a call ends before it: the user has stopped it on another device,
 * or the service has given it up while this computer slept. It tells nobody but the chat.
 */
export function followRun(
  { requestId, sessionId, scope }: Pick<Invocation, "requestId" | "sessionId" | "scope">,
  answered: AbortSignal,
  /** A run that is ended by a call of its own, which gets lost only during an absence. */
  isEndedByCall: boolean,
) {
  const over = new AbortController();
  let run: string | undefined;

  const isCall = ({ toolCallId }: JsonObject) => toolCallId === requestId;

  /** Answers whether the service has told. */
  async function look(): Promise<boolean> {
    const chat = await readChat(scope, sessionId ?? "", answered).catch(() => null);
    if (!chat) return false;
    const answer = chat.messages.find(({ parts }) => objectsOf(parts).some(isCall));
    const hasEnded = ["done", "stopped", "error"].includes(textOf(answer?.streamStatus));
    if (hasEnded || (run && chat.run !== run)) over.abort(STOPPED);
    run = chat.run;
    return true;
  }

  async function follow() {
    for (let pause = FIRST_LOOK_MS; sessionId && !over.signal.aborted; pause *= 1.5) {
      await wait(Math.min(pause, LONGEST_PAUSE_MS), undefined, { signal: answered });
      const hasTold = await look();
      if (hasTold && isEndedByCall) await once(absences, "end", { signal: answered });
    }
  }
  follow().catch(() => {});
  return {
    over: over.signal,
    /** Before a call begins that has waited for others. */
    lookAgain: async () => void (run !== undefined && (await look())),
  };
}

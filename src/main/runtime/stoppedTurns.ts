import { EventEmitter, once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import type { Invocation } from "./invocation";
import { type JsonObject, objectOf, objectsOf, textOf } from "./json";
import { callService, parseReply } from "./service";
import { isKnown, type SessionKey } from "./sessionSlots";

const STOPPED = new Error("用户已停止本轮 / The user has stopped this turn");

/** What ends the calls of each chat's turn. */
const turns = new Map<SessionKey, AbortController>();

/** A new chat has asked something, and the page does not know its session yet. */
let isNewChatAwaited = false;

const changes = new EventEmitter().setMaxListeners(0);

function turnOf(session: SessionKey): AbortController {
  const turn = turns.get(session) ?? new AbortController();
  turns.set(session, turn);
  return turn;
}

/** Aborted when the user stops the turn to which a call belongs that arrives now. */
export const turnSignal = (session: SessionKey): AbortSignal => turnOf(session).signal;

/** A stopped turn stays so until the page tells that it is over, also at the service. */
export function setTurnStopped(session: SessionKey, stopped: boolean): void {
  if (stopped) turnOf(session).abort(STOPPED);
  else turns.delete(session);
}

export function setNewChatAwaited(awaited: boolean): void {
  isNewChatAwaited = awaited;
  changes.emit("change");
}

/** A page that has gone can no longer tell that a turn is over, or which session is the new one. */
export function forgetStoppedTurns(): void {
  for (const [session, { signal }] of turns) if (signal.aborted) turns.delete(session);
  setNewChatAwaited(false);
}

/** Waits while a chat may be the new one of which the page is still to tell. */
export async function untilChatIsKnown(session: SessionKey, signal: AbortSignal): Promise<void> {
  while (session && isNewChatAwaited && !isKnown(session)) {
    await once(changes, "change", { signal });
  }
}

const FIRST_LOOK_MS = 2000;
const LONGEST_PAUSE_MS = 30_000;

type Call = Pick<Invocation, "requestId" | "sessionId" | "scope">;

/** What the chat of a call tells of its turn. Not every service names the run that works there. */
async function lookAt({ requestId, sessionId, scope }: Call) {
  const path = `/v1/chat/sessions/${encodeURIComponent(sessionId ?? "")}`;
  const reply = await callService(scope, { name: "session", method: "GET", path });
  const { session, messages } = parseReply(reply);
  const isAsked = ({ toolCallId }: JsonObject) => toolCallId === requestId;
  const answer = objectsOf(messages).find(({ parts }) => objectsOf(parts).some(isAsked));
  return {
    run: textOf(objectOf(session).activeRunId),
    hasEnded: ["done", "stopped", "error"].includes(textOf(answer?.streamStatus)),
  };
}

/** The service may have ended runs of which this computer has not heard, nor will hear. */
export const noticeAbsence = (): void => void changes.emit("absence");

/**
 * Aborts when the run that has made a call ends before it: the user has stopped it on another device,
 * or the service has given it up while this computer slept. It tells nobody but the chat.
 */
export function followRun(
  call: Call,
  answered: AbortSignal,
  /** A run that is ended by a call of its own, which gets lost only during an absence. */
  isEndedByCall: boolean,
) {
  const over = new AbortController();
  let run: string | undefined;

  /** Answers whether the service has told. */
  async function look() {
    const seen = await lookAt(call).catch(() => null);
    if (!seen) return false;
    if (seen.hasEnded || (run && seen.run !== run)) over.abort(STOPPED);
    run = seen.run;
    return true;
  }

  async function follow() {
    for (let pause = FIRST_LOOK_MS; call.sessionId && !over.signal.aborted; pause *= 1.5) {
      await wait(Math.min(pause, LONGEST_PAUSE_MS), undefined, { signal: answered });
      const hasTold = await look();
      if (hasTold && isEndedByCall) await once(changes, "absence", { signal: answered });
    }
  }
  follow().catch(() => {});
  return {
    over: over.signal,
    /** Before a call begins that has waited for others. */
    lookAgain: async () => void (run !== undefined && (await look())),
  };
}

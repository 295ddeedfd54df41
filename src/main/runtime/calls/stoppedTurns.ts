import { readChat } from "../serviceChats";
import type { SessionKey } from "../sessionSlots";
import type { Invocation } from "./invocation";

export const STOPPED = new Error("用户已停止本轮 / The user has stopped this turn");

interface Turn {
  /** Ends its calls. */
  calls: AbortController;
  /** How many questions the chat had when the user stopped the turn. */
  asked: number;
}

const turns = new Map<SessionKey, Turn>();

function turnOf(session: SessionKey): Turn {
  const turn = turns.get(session) ?? { calls: new AbortController(), asked: 0 };
  turns.set(session, turn);
  return turn;
}

function forgetStop(session: SessionKey): void {
  if (turns.get(session)?.calls.signal.aborted) turns.delete(session);
}

/**
 * Answers what is aborted when the user stops the turn to which a call belongs that arrives now. After a stop
 * of which the service could not hear, that may be a later one, begun elsewhere.
 */
export async function turnSignal(
  { sessionId, scope }: Pick<Invocation, "sessionId" | "scope">,
  signedOut: AbortSignal,
): Promise<AbortSignal> {
  const { calls, asked } = turnOf(sessionId);
  if (!calls.signal.aborted) return calls.signal;
  const chat = await readChat(scope, sessionId ?? "", signedOut).catch(() => null);
  const questions = chat?.messages.filter(({ role }) => role === "user") ?? [];
  if (questions.length <= asked) return calls.signal;
  forgetStop(sessionId);
  return turnOf(sessionId).calls.signal;
}

/** A stopped turn stays so until the page tells, with null, that it is over, also at the service. */
export function setTurnStopped(session: SessionKey, asked: number | null): void {
  if (asked === null) {
    forgetStop(session);
    return;
  }
  const turn = turnOf(session);
  turn.asked = asked;
  turn.calls.abort(STOPPED);
}

/** A page that has gone can no longer tell that a turn is over. */
export function forgetStoppedTurns(): void {
  for (const session of turns.keys()) forgetStop(session);
}

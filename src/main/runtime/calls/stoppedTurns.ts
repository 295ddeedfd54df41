import type { SessionKey } from "../sessionSlots";

export const STOPPED = new Error("用户已停止本轮 / The user has stopped this turn");

/** What ends the calls of each chat's turn. */
const turns = new Map<SessionKey, AbortController>();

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

/** A page that has gone can no longer tell that a turn is over. */
export function forgetStoppedTurns(): void {
  for (const [session, { signal }] of turns) if (signal.aborted) turns.delete(session);
}

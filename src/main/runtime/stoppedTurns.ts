import { EventEmitter, once } from "node:events";
import { isShown, type SessionKey } from "./sessionSlots";

/** What ends the calls of each chat's turn. Null stands for a new chat with no session yet. */
const turns = new Map<SessionKey, AbortController>();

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
  if (stopped) turnOf(session).abort(new Error("用户已停止本轮 / The user has stopped this turn"));
  else turns.delete(session);
  changes.emit("change");
}

/** A page that has gone can no longer tell that a turn is over. */
export function forgetStoppedTurns(): void {
  for (const [session, { signal }] of turns) if (signal.aborted) turns.delete(session);
  changes.emit("change");
}

/**
 * Waits while a chat that no page shows may be the new one whose turn the user has stopped before
 * its session was known.
 */
export async function untilChatIsKnown(session: SessionKey, signal: AbortSignal): Promise<void> {
  while (session && !isShown(session) && turns.get(null)?.signal.aborted) {
    await once(changes, "change", { signal });
  }
}

import { inMemberScope } from "../session/memberScope";

/** How many new chats have asked something and have no session yet, as far as this window knows. */
let newChats = 0;

function warn(error: unknown) {
  console.warn("[desktop] the host has not heard of a turn", error);
}

/**
 * Has this computer leave alone what a new chat calls for, until it knows what that chat may do and
 * whether it was stopped. Answers how to tell that its session is known, or that it gets none.
 */
export async function awaitNewChat() {
  const host = window.api?.localExecutor;
  newChats += 1;
  await host?.setNewChatAwaited(true).catch(warn);
  let isAwaited = true;
  return () => {
    if (!isAwaited) return;
    isAwaited = false;
    newChats -= 1;
    if (newChats === 0) host?.setNewChatAwaited(false).catch(warn);
  };
}

const stoppedSessions = inMemberScope(() => new Set<string>());

/**
 * Nothing more is carried out here for a stopped turn, however long the service goes on with it. How many
 * questions its chat had by then tells it from later ones; null takes the stop back.
 */
export function setTurnStopped(sessionId: string, asked: number | null) {
  const known = stoppedSessions();
  if (known.has(sessionId) === (asked !== null)) return;
  if (asked === null) known.delete(sessionId);
  else known.add(sessionId);
  window.api?.localExecutor.setTurnStopped({ sessionId, asked }).catch(warn);
}

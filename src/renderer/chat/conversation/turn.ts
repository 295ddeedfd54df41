import type { SentQuestion } from "@/renderer/client/chats/chatRecords";

/** What the service is asked for: an answer, another one in its place, or one that it gives already. */
export type Order = { ask: SentQuestion } | { renew: string } | { pickUp: string };

/** What is going on in a chat, here or elsewhere. */
export type Turn =
  | { phase: "resting" }
  /** The order is on its way: the service may have it already or not. */
  | { phase: "asking" }
  /** The answer arrives here. */
  | { phase: "answering" }
  /** It is given at the service, and the looks at the session tell how far it is. */
  | { phase: "followed" }
  /** The connection has broken off; the next look tells whether the answer goes on. */
  | { phase: "lost"; error?: unknown }
  /** Nor could the session be looked at. */
  | { phase: "unknown" }
  /** The user has stopped it, which the service has yet to do. The next order waits for that. */
  | { phase: "stopping"; next?: Order };

export type TurnEvent =
  | { type: "order"; order: Order }
  /** The service has taken the order. */
  | { type: "taken" }
  /** Nothing more arrives here for the order. */
  | { type: "ended"; phase: "resting" | "followed" | "lost"; error?: unknown }
  | { type: "stop" }
  /** The service has ended the turn, or cannot be told to. */
  | { type: "stopped" }
  /** It has not heard of the stop yet, however often it was told. */
  | { type: "unheard"; error: unknown }
  /** A look at the session tells whether a turn runs, and which one can be picked up. */
  | { type: "seen"; isRunning: boolean; pickUp?: string }
  | { type: "unseen" };

export type Effect =
  | { type: "carry"; order: Order }
  | { type: "giveBack"; order: Order }
  | { type: "cut" }
  | { type: "stopAtService" }
  | { type: "tell"; error: unknown };

/** While something is on its way from here, what the session tells is older. */
export const isWatched = ({ phase }: Turn) =>
  phase !== "asking" && phase !== "answering" && phase !== "stopping";

/** As the user sees it: a stopped turn is over at once. */
export const isRunning = (turn: Turn) =>
  turn.phase === "stopping"
    ? turn.next !== undefined
    : turn.phase !== "resting" && turn.phase !== "unknown";

const toldAnew: Effect = { type: "tell", error: null };

/** What an event makes of a turn, and what is to be done then. */
export function nextTurn(turn: Turn, event: TurnEvent): [Turn, ...Effect[]] {
  const { phase } = turn;
  switch (event.type) {
    case "order":
      if (isRunning(turn) && !isWatched(turn))
        return [turn, { type: "giveBack", order: event.order }];
      if (phase === "stopping") return [{ phase, next: event.order }, toldAnew];
      return [{ phase: "asking" }, toldAnew, { type: "carry", order: event.order }];
    case "taken":
      return phase === "stopping" ? [turn, { type: "cut" }] : [{ phase: "answering" }];
    case "ended":
      if (phase === "stopping") return [turn, { type: "stopAtService" }];
      // Nobody needs to hear of a connection without which the answer goes on.
      if (event.phase === "lost") return [{ phase: "lost", error: event.error }];
      return [{ phase: event.phase }, { type: "tell", error: event.error ?? null }];
    case "stop":
      if (phase === "resting") return [turn];
      // What the service has not begun yet cannot be ended there, and would go on alone.
      if (phase === "asking") return [{ phase: "stopping" }];
      if (phase === "answering") return [{ phase: "stopping" }, { type: "cut" }];
      if (phase !== "stopping") return [{ phase: "stopping" }, { type: "stopAtService" }];
      return turn.next ? [{ phase }, { type: "giveBack", order: turn.next }] : [turn];
    case "stopped":
      if (phase !== "stopping" || !turn.next) return [{ phase: "resting" }];
      return nextTurn({ phase: "resting" }, { type: "order", order: turn.next });
    case "unheard": {
      if (phase !== "stopping" || !turn.next) return [turn];
      const { error } = event;
      return [{ phase }, { type: "giveBack", order: turn.next }, { type: "tell", error }];
    }
    case "seen": {
      if (!isWatched(turn)) return [turn];
      const isBack = phase === "unknown" ? [toldAnew] : [];
      if (event.pickUp === undefined) {
        return [{ phase: event.isRunning ? "followed" : "resting" }, ...isBack];
      }
      return nextTurn({ phase: "resting" }, { type: "order", order: { pickUp: event.pickUp } });
    }
    case "unseen":
      if (phase !== "lost") return [turn];
      return [{ phase: "unknown" }, { type: "tell", error: turn.error }];
  }
}

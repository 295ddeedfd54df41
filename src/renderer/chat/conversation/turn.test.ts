import { expect, test } from "vitest";
import { type Effect, nextTurn, type Order, type Turn, type TurnEvent } from "./turn";

const ask: Order = { ask: { id: "q1", text: "?", attachments: [] } };
const next: Order = { ask: { id: "q2", text: "!", attachments: [] } };
const pickUp: Order = { pickUp: "run1" };
const order: TurnEvent = { type: "order", order: ask };
const stop: TurnEvent = { type: "stop" };
const carry: Effect = { type: "carry", order: ask };
const error = new Error("Refused");
const clear: Effect = { type: "tell", error: null };

type Phase = Exclude<Turn["phase"], "stopping">;

test.each<[before: Turn | Phase, event: TurnEvent, after: Turn | Phase, ...Effect[]]>([
  ["resting", order, "asking", clear, carry],
  ["unknown", order, "asking", clear, carry],
  // Two panes may send at once: nothing is lost, and nothing is asked in between.
  ["asking", { type: "order", order: next }, "asking", { type: "giveBack", order: next }],
  ["asking", { type: "taken" }, "answering"],
  ["asking", { type: "ended", phase: "resting", error }, "resting", { type: "tell", error }],
  ["answering", { type: "ended", phase: "lost", error }, { phase: "lost", error }],

  // A stop counts at once, and reaches the service when that has begun the turn.
  ["asking", stop, { phase: "stopping" }],
  [{ phase: "stopping" }, { type: "taken" }, { phase: "stopping" }, { type: "cut" }],
  [
    { phase: "stopping" },
    { type: "ended", phase: "resting", error },
    { phase: "stopping" },
    { type: "stopAtService" },
  ],
  ["answering", stop, { phase: "stopping" }, { type: "cut" }],
  ["followed", stop, { phase: "stopping" }, { type: "stopAtService" }],
  ["resting", stop, "resting"],
  [{ phase: "stopping" }, { type: "stopped" }, "resting"],

  // The next question waits for that, and can be stopped in its turn.
  [{ phase: "stopping" }, { type: "order", order: next }, { phase: "stopping", next }, clear],
  [{ phase: "stopping", next: ask }, { type: "stopped" }, "asking", clear, carry],
  [{ phase: "stopping", next }, stop, { phase: "stopping" }, { type: "giveBack", order: next }],

  // Nor is it held up by a service that does not hear of the stop.
  [
    { phase: "stopping", next },
    { type: "unheard", error },
    { phase: "stopping" },
    { type: "giveBack", order: next },
    { type: "tell", error },
  ],
  [{ phase: "stopping" }, { type: "unheard", error }, { phase: "stopping" }],

  // What the session tells counts only while nothing is on its way.
  ["resting", { type: "seen", isRunning: true }, "followed"],
  [
    "resting",
    { type: "seen", isRunning: true, pickUp: "run1" },
    "asking",
    clear,
    { type: "carry", order: pickUp },
  ],
  // An answer that is still being written may have no run of its own.
  [
    "resting",
    { type: "seen", isRunning: false, pickUp: "answer1" },
    "asking",
    clear,
    { type: "carry", order: { pickUp: "answer1" } },
  ],
  ["followed", { type: "seen", isRunning: false }, "resting"],
  ["asking", { type: "seen", isRunning: false }, "asking"],
  [{ phase: "stopping" }, { type: "seen", isRunning: true, pickUp: "run1" }, { phase: "stopping" }],

  [{ phase: "lost", error }, { type: "unseen" }, "unknown", { type: "tell", error }],
  ["followed", { type: "unseen" }, "followed"],
  ["unknown", { type: "seen", isRunning: false }, "resting", clear],
])("%j, then %j", (before, event, after, ...effects) => {
  const turn = (of: Turn | Phase): Turn => (typeof of === "string" ? { phase: of } : of);
  expect(nextTurn(turn(before), event)).toEqual([turn(after), ...effects]);
});

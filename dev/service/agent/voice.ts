import { once } from "node:events";
import { setTimeout as wait } from "node:timers/promises";
import { askForApproval } from "../computers/approvals";
import { HOST_OFFLINE, invoke } from "../computers/invocations";
import { isOnline } from "../computers/presence";
import { closeGate, openGate } from "../rules";
import type { Card } from "../store/chat";
import { newId } from "../store/store";
import type { Turn } from "./turns";

const PIECE = /[\s\S]{1,12}/gu;

let pace = 30;

/** Milliseconds between two pieces of text. */
export function setPace(ms: number): void {
  pace = ms;
}

let held = { pieces: Number.POSITIVE_INFINITY, released: Promise.resolve() };

/** Every text stops after about so many letters until "answer" is released; one held before goes on. */
export function holdAnswers(letters: number): void {
  openGate("answer");
  held = { pieces: Math.ceil(letters / 12), released: closeGate("answer").opened };
}

export async function pause(turn: Turn, ms: number): Promise<void> {
  await wait(ms, undefined, { signal: turn.ended });
}

/** One step of the model: a tool call has one of its own. */
export async function step<Outcome>(turn: Turn, work: () => Promise<Outcome>): Promise<Outcome> {
  turn.send({ type: "start-step" });
  const outcome = await work();
  turn.send({ type: "finish-step" });
  return outcome;
}

export async function say(turn: Turn, text: string): Promise<void> {
  const id = newId("t");
  turn.send({ type: "text-start", id });
  for (const [index, delta] of (text.match(PIECE) ?? []).entries()) {
    if (index === held.pieces) await Promise.race([held.released, once(turn.ended, "abort")]);
    turn.send({ type: "text-delta", id, delta });
    await pause(turn, pace);
  }
  turn.send({ type: "text-end", id });
}

/** Thinks aloud for about so many milliseconds. */
export async function think(turn: Turn, text: string, ms = 0): Promise<void> {
  const id = newId("r");
  const pieces = text.match(PIECE) ?? [];
  turn.send({ type: "reasoning-start", id });
  for (const delta of pieces) {
    turn.send({ type: "reasoning-delta", id, delta });
    await pause(turn, ms / pieces.length);
  }
  turn.send({ type: "reasoning-end", id });
}

export function showCard(turn: Turn, cardType: string, uniqueKey: string, payload: object): void {
  const data: Card = { cardType, uniqueKey, payload };
  turn.send({ type: "data-zavik-structured-card", id: uniqueKey, data });
}

/** A tool of the service itself, which always works. */
export function callServiceTool<Output>(
  turn: Turn,
  toolName: string,
  input: object,
  work: () => Output,
): Promise<Output> {
  return step(turn, async () => {
    const toolCallId = newId("call");
    turn.send({ type: "tool-input-available", toolCallId, toolName, input, dynamic: true });
    await pause(turn, pace);
    const output = work();
    turn.send({ type: "tool-output-available", toolCallId, output, dynamic: true });
    return output;
  });
}

type Outcome = { kind: "done" | "failed"; text: string } | { kind: "denied" };

/** A tool on the user's computer: asked for first where that is due, then run there. */
export function callComputerTool(
  turn: Turn,
  tool: string,
  args: object,
  isAsked: boolean,
): Promise<Outcome> {
  return step(turn, async () => {
    const { hostId, session, ended } = turn;
    const requestId = newId("call");
    const call = { toolCallId: requestId, dynamic: true } as const;
    const invocation = { requestId, tool, args, sessionId: session.id };
    turn.send({ type: "tool-input-available", ...call, toolName: tool, input: args });

    if (!hostId || !isOnline(hostId)) {
      turn.send({ type: "tool-output-error", ...call, errorText: HOST_OFFLINE });
      return { kind: "failed", text: HOST_OFFLINE };
    }

    if (isAsked) {
      const approvalId = newId("apr");
      const decision = askForApproval(approvalId, hostId, invocation, ended);
      turn.send({ type: "tool-approval-request", toolCallId: requestId, approvalId });
      if (!(await decision)) {
        turn.send({ type: "tool-output-denied", toolCallId: requestId });
        return { kind: "denied" };
      }
    }

    const approved = isAsked ? { preApproved: true } : {};
    const { ok, text } = await invoke(hostId, { ...invocation, ...approved }, { signal: ended });
    if (ok) turn.send({ type: "tool-output-available", ...call, output: text });
    else turn.send({ type: "tool-output-error", ...call, errorText: text });
    return { kind: ok ? "done" : "failed", text };
  });
}

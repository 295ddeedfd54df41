import { atReset } from "../lifetime";
import { bell, holdPresence } from "./presence";

export const HOST_OFFLINE = "请打开并保持 Desktop 在线 / Please open Desktop and keep it online";

const FIVE_MINUTES = 300_000;

/** A tool call on somebody's computer. */
export interface Invocation {
  requestId: string;
  tool: string;
  args: object;
  sessionId?: string;
  preApproved?: boolean;
}

export interface Result {
  ok: boolean;
  text: string;
}

interface Expected {
  hostId: string;
  invocation: Invocation;
  /** Ends the computer's presence for this call; nothing before it was handed out. */
  leave: (() => void) | null;
  settle: (result: Result) => void;
}

const expected = new Map<string, Expected>();
let results: (Result & { requestId: string })[] = [];

export function forgetResults(): void {
  results = [];
}

export function postedResults() {
  return results;
}

/** Has a computer run a tool, as soon as it asks for work. Without an answer the result isn't ok. */
export function invoke(
  hostId: string,
  invocation: Invocation,
  options: { signal?: AbortSignal; timeoutMs?: number } = {},
): Promise<Result> {
  return new Promise((resolve) => {
    const entry: Expected = { hostId, invocation, leave: null, settle: () => {} };
    entry.settle = (result) => {
      clearTimeout(timer);
      takeBack();
      expected.delete(invocation.requestId);
      entry.leave?.();
      entry.leave = null;
      resolve(result);
    };
    const giveUp = () => entry.settle({ ok: false, text: HOST_OFFLINE });
    const timer = setTimeout(giveUp, options.timeoutMs ?? FIVE_MINUTES).unref();
    const takeBack = atReset(giveUp);
    options.signal?.addEventListener("abort", giveUp);
    expected.set(invocation.requestId, entry);
    bell.emit(hostId);
  });
}

export function isAnythingWaiting(hostId: string): boolean {
  return waitingFor(hostId).length > 0;
}

/** What waits for the computer, which counts as present until it has answered. */
export function handOut(hostId: string): Invocation[] {
  return waitingFor(hostId).map((waiting) => {
    waiting.leave = holdPresence(hostId);
    return waiting.invocation;
  });
}

function waitingFor(hostId: string): Expected[] {
  return [...expected.values()].filter((one) => one.hostId === hostId && !one.leave);
}

/** Takes the first result of an invocation; later ones change nothing. */
export function takeResult(requestId: string, result: Result): void {
  results.push({ requestId, ...result });
  expected.get(requestId)?.settle(result);
}

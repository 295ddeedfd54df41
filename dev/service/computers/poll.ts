import { once } from "node:events";
import { atReset } from "../lifetime";
import { openApprovals } from "./approvals";
import { handOut, isAnythingWaiting } from "./invocations";
import { bell, holdPresence } from "./presence";

/** The open poll of each computer. */
const polls = new Map<string, AbortController>();
/** The open approvals that each computer was told of last. */
const knownApprovals = new Map<string, string>();

/**
 * Waits until there is something new for the computer, or time is up. An unchanged state is never
 * an answer of its own.
 */
export async function poll(hostId: string, waitMs: number, gone: AbortSignal) {
  const leave = holdPresence(hostId);
  polls.get(hostId)?.abort();
  const own = new AbortController();
  polls.set(hostId, own);
  const takeBack = atReset(() => own.abort());

  const ended = AbortSignal.any([own.signal, gone]);
  // Nobody else holds a signal of AbortSignal.timeout: Node may clear it away before its time.
  const time = new AbortController();
  const limit = setTimeout(() => time.abort(), waitMs);
  const over = AbortSignal.any([ended, time.signal]);
  while (!over.aborted && !isAnythingWaiting(hostId) && !haveApprovalsChanged(hostId)) {
    await once(bell, hostId, { signal: over }).catch(() => {});
  }
  clearTimeout(limit);
  leave();
  takeBack();

  // Nobody reads this answer any more, so nothing may go out with it.
  if (ended.aborted) return { requests: [], approvals: [] };
  knownApprovals.set(hostId, openIds(hostId));
  return { requests: handOut(hostId), approvals: openApprovals(hostId) };
}

function haveApprovalsChanged(hostId: string): boolean {
  return openIds(hostId) !== (knownApprovals.get(hostId) ?? "");
}

function openIds(hostId: string): string {
  return openApprovals(hostId)
    .map(({ id }) => id)
    .join();
}

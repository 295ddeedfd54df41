import { createNotice } from "@/renderer/kit/notice";
import { inOrder } from "@/renderer/kit/queue";
import { createStoreHook } from "@/renderer/kit/store";
import { readStoredUserProfile } from "./profile";
import type { DesktopAuthTokens } from "./tokens";

/** One person in one organisation. */
export interface Member {
  personId: string;
  /** Null for somebody who has not selected one. */
  organizationId: string | null;
}

/** Stands for the member in keys; empty for nobody. */
export const nameOfMember = (member: Member | null) =>
  member ? `${member.personId}:${member.organizationId ?? ""}` : "";

/** Whose session this is. A sign-in that came without a user is known by itself only. */
export function memberOf(session: DesktopAuthTokens): Member | null {
  const personId = readStoredUserProfile()?.id ?? session.sessionId;
  if (!session.accessToken || !personId) return null;
  return { personId, organizationId: session.organizationId };
}

let member: Member | null = null;
let isKnown = false;
let scope = new AbortController();
let scopeNumber = 0;
const { raise, subscribe } = createNotice();

/**
 * For what acts when others work here from now on. What is only kept for them needs to hear of
 * nothing: it stands in an owned store, or belongs to the scope.
 */
export const subscribeMember = subscribe;

/** Who works here; null when nobody is signed in, and until the start has read the session. */
export const currentMember = () => member;
export const useMember = createStoreHook({ get: currentMember, subscribe });

/**
 * Lasts as long as one person works in one organisation. What was loaded for it and arrives
 * after its end changes nothing any more.
 */
export const memberSignal = () => scope.signal;

/** The key of what is drawn anew in each scope. */
export const useMemberScope = createStoreHook({ get: () => scopeNumber, subscribe });

/** Answers what the running scope has of its own; the next one begins anew. */
export function inMemberScope<Value>(begin: (scope: AbortSignal) => Value) {
  let held: { scope: AbortSignal; value: Value } | undefined;
  return () => {
    const { signal } = scope;
    if (held?.scope === signal) return held.value;
    const value = begin(signal);
    held = { scope: signal, value };
    // Maybe nobody asks in the next one.
    signal.addEventListener("abort", () => {
      if (held?.scope === signal) held = undefined;
    });
    return value;
  };
}

/** `inOrder` for what is written to the service: nothing begins any more for a member who has left. */
export function inMemberOrder<Result>(record: string, write: () => Promise<Result>) {
  const { signal } = scope;
  return inOrder(record, () => {
    signal.throwIfAborted();
    return write();
  });
}

/** Ends the running scope and begins the next: at a sign-in, a sign-out and a switch. */
export function beginMemberScope(next: Member | null) {
  // Whoever hears of the end may still keep something for the one who leaves.
  const ended = scope;
  scope = new AbortController();
  scopeNumber += 1;
  ended.abort();
  isKnown = true;
  member = next;
  raise();
}

/** Tells who has been signed in since before the start. Their scope runs already. */
export function recognizeMember(found: Member | null) {
  if (isKnown) return;
  isKnown = true;
  member = found;
  raise();
}

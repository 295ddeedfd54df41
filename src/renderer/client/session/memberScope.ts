import { createNotice } from "@/renderer/kit/notice";
import { createStore } from "@/renderer/kit/store";
import { readStoredUserProfile } from "./profile";
import type { DesktopAuthTokens } from "./tokens";

/** One person in one organisation. */
export interface Member {
  personId: string;
  /** Null for somebody who has not selected one. */
  organizationId: string | null;
}

/** Whose session this is. A sign-in that came without a user is known by itself only. */
export function memberOf(session: DesktopAuthTokens): Member | null {
  const personId = readStoredUserProfile()?.id ?? session.sessionId;
  if (!session.accessToken || !personId) return null;
  return { personId, organizationId: session.organizationId };
}

const member = createStore<Member | null>(null);
let isKnown = false;
let scope = new AbortController();
const { subscribe, raise } = createNotice();

/** Who works here; null when nobody is signed in, and until the start has read the session. */
export const currentMember = member.get;
export const useMember = member.use;
export const subscribeMember = member.subscribe;

/**
 * Lasts as long as one person works in one organisation. What was loaded for it and arrives
 * after its end changes nothing any more.
 */
export const memberSignal = () => scope.signal;

/** Ends the running scope and begins the next: at a sign-in, a sign-out and a switch. */
export function beginMemberScope(next: Member | null) {
  // Whoever hears of the end may still keep something for the one who leaves.
  const ended = scope;
  scope = new AbortController();
  ended.abort();
  isKnown = true;
  member.set(next);
  raise();
}

/** Tells who has been signed in since before the start. Their scope runs already. */
export function recognizeMember(found: Member | null) {
  if (isKnown) return;
  isKnown = true;
  member.set(found);
}

export const subscribeMemberScope = subscribe;

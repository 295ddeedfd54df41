import { createNotice } from "@/renderer/kit/notice";

let scope = new AbortController();
const { subscribe, raise } = createNotice();

/**
 * Lasts as long as one person works in one organisation. What was loaded for it and arrives
 * after its end changes nothing any more.
 */
export const memberSignal = () => scope.signal;

/** Ends the running scope and begins the next: at a sign-in, a sign-out and a switch. */
export function beginMemberScope() {
  const ended = scope;
  scope = new AbortController();
  ended.abort();
  raise();
}

export const subscribeMemberScope = subscribe;

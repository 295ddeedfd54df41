import { readStoredUserProfile } from "./profile";
import { subscribeSessionScope } from "./sessionScope";

const listeners = new Set<() => void>();
let person = readStoredUserProfile()?.id;

subscribeSessionScope(() => {
  const next = readStoredUserProfile()?.id;
  // Nobody is signed in: whoever was may come back to their work.
  if (!next || next === person) return;
  person = next;
  for (const listener of listeners) listener();
});

/** Tells when somebody else has signed in than was signed in before. */
export function subscribePersonChange(listener: () => void) {
  listeners.add(listener);
}

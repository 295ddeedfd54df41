import { createNotice } from "@/renderer/kit/notice";
import { subscribeMemberScope } from "./memberScope";
import { readStoredUserProfile } from "./profile";

const { subscribe, raise } = createNotice();
let person = readStoredUserProfile()?.id;

subscribeMemberScope(() => {
  const next = readStoredUserProfile()?.id;
  // Nobody is signed in: whoever was may come back to their work.
  if (!next || next === person) return;
  person = next;
  raise();
});

/** Tells when somebody else has signed in than was signed in before. */
export const subscribePersonChange = subscribe;

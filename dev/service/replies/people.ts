import type { User } from "../store/people";
import { store } from "../store/store";

/** What to call a person: without a display name, the name in the e-mail address. */
export function labelOf({ displayName, email }: User): string {
  return displayName ?? email.split("@")[0] ?? email;
}

/** A person as events name them. */
export function personReply(userId: string | null) {
  const user = userId && store.user.get(userId);
  if (!user) return null;
  const { displayName, avatarUrl, email } = user;
  const profile = displayName ? { displayName, avatarUrl } : null;
  return { name: displayName, email, image: avatarUrl, profile };
}

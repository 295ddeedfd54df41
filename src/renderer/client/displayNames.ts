/** Stands for a person without a usable name. */
export const DEFAULT_MEMBER_DISPLAY_NAME = "新成员";
const DISPLAY_NAME_MAX = 80;

const GENERIC_NAME_RE =
  /^(user|member|admin|test|tmp|temp|name|null|undefined|成员|新成员|新用户)$/i;

/** Makes a name out of an account's: "li_wei2" becomes "li wei". */
function sanitizeDefaultDisplayName(raw: string) {
  const name = raw
    .replace(/[0-9]/g, "")
    .replace(/[._\s-]+/g, " ")
    .trim();
  const unusable = !name || GENERIC_NAME_RE.test(name) || /^[a-z]$/i.test(name);
  return unusable ? DEFAULT_MEMBER_DISPLAY_NAME : name.slice(0, DISPLAY_NAME_MAX);
}

/** The name to show for a member. One with digits was made by a machine and is cleaned first. */
export function presentDisplayName(
  storedName: string | null | undefined,
  email: string | null | undefined,
) {
  const name = storedName?.trim();
  if (!name) return sanitizeDefaultDisplayName(email?.split("@", 1)[0] ?? "");
  return /[0-9]/.test(name) ? sanitizeDefaultDisplayName(name) : name.slice(0, DISPLAY_NAME_MAX);
}

/** What the user is called: the name that others see, or one of the texts where there is none. */
export function resolveUserDisplayName(
  profile: { displayName: string | null; email: string } | null,
  isSignedIn: boolean,
  texts: { guestLabel: string; signedInAccountFallback: string; accountFallback: string },
) {
  if (!isSignedIn) return texts.guestLabel;
  if (!profile) return texts.signedInAccountFallback;
  const name = presentDisplayName(profile.displayName, profile.email);
  return name === DEFAULT_MEMBER_DISPLAY_NAME ? texts.accountFallback : name;
}

/** Stands for a person without a picture. */
export function resolveUserInitial(displayName: string) {
  return (Array.from(displayName.trim())[0] ?? "").toUpperCase();
}

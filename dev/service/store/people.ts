import { select, store } from "./store";

export interface Organization {
  id: string;
  name: string;
  slug: string;
  logoUrl: string | null;
}

export interface User {
  id: string;
  email: string;
  displayName: string | null;
  avatarUrl: string | null;
}

export type Role = "OWNER" | "ADMIN" | "EDITOR" | "VIEWER";

export interface Membership {
  id: string;
  organizationId: string;
  userId: string;
  role: Role;
  isDefault: boolean;
}

/** What the tokens of a sign-in don't say themselves. */
export interface SignInSession {
  id: string;
  userId: string;
  device: { label?: string; platform?: string; clientDeviceId?: string };
  endedAt: string | null;
}

/** Without an organisation: the membership in the user's default one. */
export function membershipOf(userId: string, organizationId?: string): Membership | undefined {
  return select(
    store.membership,
    (row) =>
      row.userId === userId &&
      (organizationId ? row.organizationId === organizationId : row.isDefault),
  )[0];
}

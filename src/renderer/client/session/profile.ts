import { readStoredJson, writeStored } from "@/renderer/kit/storage";
import { createStore } from "@/renderer/kit/store";
import { ifText } from "../serviceRecords";

export interface DesktopOrganization {
  id: string;
  name: string;
  slug: string;
  isDefault?: boolean;
  logoUrl: string | null;
}

export interface DesktopUserProfile {
  id: string;
  email: string;
  displayName: string | null;
  avatarUrl: string | null;
  organizationName: string | null;
  organizations: DesktopOrganization[];
}

const USER_PROFILE_STORAGE_KEY = "zavik.desktop.userProfile";

function isOrganization(value: unknown): value is DesktopOrganization {
  const { id, name, slug } = (value ?? {}) as Record<string, unknown>;
  return typeof id === "string" && typeof name === "string" && typeof slug === "string";
}

function checkProfile(value: unknown): DesktopUserProfile | undefined {
  const stored = (value ?? {}) as Record<string, unknown>;
  if (typeof stored.id !== "string" || typeof stored.email !== "string") return undefined;
  return {
    id: stored.id,
    email: stored.email,
    displayName: ifText(stored.displayName),
    avatarUrl: ifText(stored.avatarUrl),
    organizationName: ifText(stored.organizationName),
    organizations: Array.isArray(stored.organizations)
      ? stored.organizations.filter(isOrganization)
      : [],
  };
}

const profile = createStore(readStoredJson(USER_PROFILE_STORAGE_KEY, checkProfile) ?? null);

export const readStoredUserProfile = profile.get;
export const useUserProfile = profile.use;

/** Whoever has been signed in since before the client started. */
export const personAtStart = profile.get()?.id ?? null;

export function writeStoredUserProfile(next: DesktopUserProfile | null) {
  writeStored(USER_PROFILE_STORAGE_KEY, next && JSON.stringify(next));
  profile.set(next);
}

import { fetchApiJson } from "../requests";
import { servicePath } from "../servicePaths";
import { beginMemberScope } from "./memberScope";
import {
  type DesktopOrganization,
  type DesktopUserProfile,
  readStoredUserProfile,
  writeStoredUserProfile,
} from "./profile";
import { getTokens, updateSession } from "./tokens";

interface OrganizationsReply {
  organizations?: unknown;
  activeOrganizationId?: string | null;
}

interface SwitchReply {
  organization?: Partial<DesktopOrganization>;
  displayName?: string;
  avatarUrl?: string | null;
}

function normalizeOrganization(raw: Partial<DesktopOrganization> | null | undefined) {
  if (!raw?.id || !raw.name || !raw.slug) return [];
  const { id, name, slug, isDefault, logoUrl } = raw;
  return [{ id, name, slug, isDefault, logoUrl: logoUrl ?? null }];
}

function normalizeOrganizations(raw: unknown): DesktopOrganization[] {
  return Array.isArray(raw) ? raw.flatMap(normalizeOrganization) : [];
}

function nameIn(organizations: DesktopOrganization[], id: string | null) {
  return organizations.find((organization) => organization.id === id)?.name.trim();
}

function persistOrganizationsOnProfile(
  organizations: DesktopOrganization[],
  activeOrganizationId: string | null,
) {
  const profile = readStoredUserProfile();
  if (!profile) return null;
  const organizationName = nameIn(organizations, activeOrganizationId) || profile.organizationName;
  const updated = { ...profile, organizationName, organizations };
  writeStoredUserProfile(updated);
  return updated;
}

/** The user's organisations, and which of them is the selected one. */
export async function fetchDesktopOrganizations() {
  const before = await getTokens();
  const { accessToken } = before;
  if (!accessToken) throw new Error("Not authenticated");
  const credentials = { accessToken, organizationId: before.organizationId };
  const reply = await fetchApiJson<OrganizationsReply | undefined>(
    "/v1/organizations",
    credentials,
  );
  const organizations = normalizeOrganizations(reply?.organizations);

  // Read again: the user may have switched while the list was on its way. What is selected here is
  // what every call asks for, even when the user no longer belongs to it.
  const stored = await getTokens();
  const assumed =
    organizations.find(({ id }) => id === reply?.activeOrganizationId) ??
    organizations.find(({ isDefault }) => isDefault) ??
    organizations[0];
  const activeOrganizationId = stored.organizationId ?? assumed?.id ?? null;
  if (stored.refreshToken === before.refreshToken) {
    persistOrganizationsOnProfile(organizations, activeOrganizationId);
  }
  return { organizations, activeOrganizationId };
}

function profileAfterSwitch(
  profile: DesktopUserProfile,
  organizationId: string,
  reply: SwitchReply,
): DesktopUserProfile {
  const { organizations } = profile;
  const [switched] = normalizeOrganization(reply.organization);
  const known = organizations.some((entry) => entry.id === switched?.id);
  const merged = organizations.map((entry) =>
    entry.id === switched?.id ? { ...entry, ...switched } : entry,
  );
  return {
    ...profile,
    displayName: reply.displayName?.trim() || profile.displayName,
    avatarUrl: reply.avatarUrl === undefined ? profile.avatarUrl : reply.avatarUrl?.trim() || null,
    organizationName:
      reply.organization?.name?.trim() ||
      nameIn(organizations, organizationId) ||
      profile.organizationName,
    organizations: switched && !known ? [...merged, switched] : merged,
  };
}

/** Selects another organisation. The sign-in stays: the same token travels with the new one. */
export async function switchDesktopOrganization(organizationId: string) {
  const { accessToken, refreshToken, organizationId: previous } = await getTokens();
  if (!accessToken || !refreshToken) throw new Error("Not authenticated");
  if (!readStoredUserProfile()) throw new Error("User profile unavailable");
  const reply = await fetchApiJson<SwitchReply | undefined>(
    servicePath`/v1/organizations/${organizationId}/switch`,
    { accessToken, organizationId: previous },
    { method: "POST" },
  );

  const stored = await updateSession(refreshToken, { organizationId });
  const profile = readStoredUserProfile();
  if (!stored || !profile) throw new Error("Not authenticated");
  const updated = profileAfterSwitch(profile, organizationId, reply ?? {});
  writeStoredUserProfile(updated);
  beginMemberScope({ personId: profile.id, organizationId });
  return updated;
}

import { OrgRole } from "./agents/agents";
import { api, web } from "./requests";
import { servicePath } from "./servicePaths";
import { recordOrNull, recordsIfAny, replyRecords, strOrNull, textOf } from "./serviceRecords";
import { currentMember } from "./session/memberScope";

interface OrganizationMember {
  userId: string;
  label: string;
  email: string | null;
  avatarUrl: string | null;
}

/** Those of the selected organisation. */
export async function listOrganizationMembers(): Promise<OrganizationMember[]> {
  const organizationId = currentMember()?.organizationId;
  if (!organizationId) return [];
  const path = servicePath`/api/organizations/${organizationId}/members?lite=1`;
  return recordsIfAny(await web.get(path), "members").flatMap((member) => {
    const user = recordOrNull(member.user);
    if (!user?.id) return [];
    const email = strOrNull(user.email);
    const name = textOf(recordOrNull(member.profile)?.displayName).trim();
    return {
      userId: textOf(user.id),
      label: name || email?.split("@", 1)[0] || "成员",
      email,
      avatarUrl: textOf(user.avatarUrl).trim() || null,
    };
  });
}

/** Whether whoever works here may read what the organisation shares, but not change it. */
export async function isViewer() {
  const organizations = replyRecords(await api.get("/v1/organizations"), "organizations");
  const selected = organizations.find(({ id }) => id === currentMember()?.organizationId);
  return selected?.role === OrgRole.VIEWER;
}

import type { ServiceCredentials } from "./http";
import { fetchWebAuthJson } from "./requests";
import { servicePath } from "./servicePaths";
import { recordOrNull, recordsOf, type ServiceRecord, strOrNull, textOf } from "./serviceRecords";

interface OrganizationMember {
  userId: string;
  label: string;
  email: string | null;
  avatarUrl: string | null;
}

export async function listOrganizationMembers(
  webBaseUrl: string,
  organizationId: string,
  credentials: ServiceCredentials,
): Promise<OrganizationMember[]> {
  const path = servicePath`/api/organizations/${organizationId}/members?lite=1`;
  const reply = await fetchWebAuthJson<ServiceRecord>(webBaseUrl, path, credentials);
  return recordsOf(reply.members).flatMap((member) => {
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

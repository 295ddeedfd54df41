/*
 * Holds two organizations, seven people and the role of each person in each organization, and
 * turns them into rows for three tables. The ids here are the ones that events, notifications and
 * tests use to name people.
 */
import type { Membership, Organization, Role, User } from "../store/people";
import type { Rows } from "../store/store";

const organizations: Organization[] = [
  { id: "qingyu", name: "青屿科技", slug: "qingyu", logoUrl: "/logos/qingyu.svg" },
  { id: "harbor", name: "Harbor Lab 港湾实验室", slug: "harbor-lab", logoUrl: null },
];

/**
 * The second value is only the part before the "@"; `samplePeople` adds the domain. One person has
 * no display name and one has no avatar, so both null cases occur.
 */
const people: [id: string, email: string, displayName: string | null, hasAvatar: boolean][] = [
  ["linyue", "lin.yue", "林悦", true],
  ["chenmo", "chen.mo", "陈默", true],
  ["suqing", "su.qing", "苏晴", true],
  ["zhouhang", "zhou.hang", "周航", false],
  ["tomas", "tomas.rivera", "Tomás Rivera", true],
  ["amelia", "amelia.shaw", "Amelia Shaw", true],
  ["hexin", "he.xin", null, true],
];

/**
 * Organization first, then user. Everybody is in qingyu, the default one, so each user has exactly
 * one default membership. service.test.ts relies on chenmo having no role in harbor.
 */
export const roles: Record<string, Record<string, Role>> = {
  qingyu: {
    linyue: "OWNER",
    chenmo: "ADMIN",
    suqing: "EDITOR",
    zhouhang: "EDITOR",
    tomas: "EDITOR",
    amelia: "VIEWER",
    hexin: "EDITOR",
  },
  harbor: { linyue: "EDITOR", tomas: "OWNER", amelia: "ADMIN" },
};

export function samplePeople(): Rows {
  return {
    organization: organizations.map((organization) => ({ ...organization })),
    user: people.map(
      ([id, mailbox, displayName, hasAvatar]): User => ({
        id,
        email: `${mailbox}@qingyu.example`,
        displayName,
        avatarUrl: hasAvatar ? `/avatars/${id}.svg` : null,
      }),
    ),
    membership: Object.entries(roles).flatMap(([organizationId, members]) =>
      Object.entries(members).map(
        ([userId, role]): Membership => ({
          id: organizationId + userId,
          organizationId,
          userId,
          role,
          isDefault: organizationId === "qingyu",
        }),
      ),
    ),
  };
}

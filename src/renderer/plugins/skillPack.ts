import { recordsOf, type ServiceRecord } from "@/renderer/client/serviceRecords";
import { firstText } from "./shelf";

/** What the organisation has of one skill. */
export interface OrgSkillPackDetail {
  description: string;
  /** The version in use, and the newest one; either may be empty. */
  pinnedVersion: string;
  latestVersion: string;
  /** "active", "upgradable" or "detached". */
  status: string;
  /** "ORG", "SELF" or "SUBJECTS". */
  visibilityScope: string;
  nodes: { id: string; path: string; role: string; mode: string }[];
}

/** Null for a skill that the organisation doesn't have. */
export function parseSkillPack(packs: ServiceRecord[], slug: string): OrgSkillPackDetail | null {
  const pack = packs.find(({ skillSlug }) => skillSlug === slug.trim());
  if (!pack) return null;
  return {
    description: firstText(pack.description),
    pinnedVersion: firstText(pack.pinnedVersion),
    latestVersion: firstText(pack.latestVersion),
    status: firstText(pack.status, "active"),
    visibilityScope: firstText(pack.visibilityScope, "ORG"),
    nodes: recordsOf(pack.nodes).flatMap(({ id, path, role, mode }) =>
      firstText(id) && firstText(path)
        ? {
            id: firstText(id),
            path: firstText(path),
            role: firstText(role, "file"),
            mode: mode === "local" ? "local" : "ref",
          }
        : [],
    ),
  };
}

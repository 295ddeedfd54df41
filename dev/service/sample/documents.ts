/*
 * Builds the folder and document rows of two organizations, with times counted back from a given
 * now. The sample lists state what is special about a document, and the inner complete step adds
 * the rest before completeDocument gets it. The lists import just a type from here, which is
 * erased, so the two-way imports form no loop at run time.
 */
import { completeDocument, type Document, type Folder } from "../store/documents";
import type { Rows } from "../store/store";
import { companyDocuments } from "./documents/company";
import { dataDocuments } from "./documents/data";
import { desktopDocuments } from "./documents/desktop";
import { labDocuments } from "./documents/lab";

const HOUR = 3_600_000;

/** A document as the sample data writes it down: what is left out has its usual value. */
export interface SampleDocument
  extends Partial<Omit<Document, "id" | "organizationId" | "updatedAt">> {
  slug: string;
  title: string;
  body: string;
  hoursAgo: number;
}

type FolderRow = [id: string, name: string, projectId: string, parentId?: string];

/**
 * Documents point at these ids through folderId. The pier project alone puts its folder in harbor.
 */
const folders: FolderRow[] = [
  ["auroraroot", "桌面端", "aurora"],
  ["auroradesign", "设计", "aurora", "auroraroot"],
  ["auroraarchive", "归档", "aurora", "auroraroot"],
  ["tideroot", "数据平台", "tide"],
  ["beaconroot", "官网", "beacon"],
  ["reefroot", "礁石", "reef"],
  ["pierroot", "Pier", "pier"],
];

export function sampleDocuments(now: number): Rows {
  const complete =
    (organizationId: string) =>
    ({ hoursAgo, ...written }: SampleDocument): Document => {
      const updatedAt = new Date(now - hoursAgo * HOUR).toISOString();
      const isPublished = written.isPublished ?? true;
      // written is spread last, so a stated author or publish time beats the default above it. The
      // id is the slug without hyphens: release-playbook becomes releaseplaybook, so two slugs
      // that differ just in hyphens would clash.
      return completeDocument({
        id: written.slug.replaceAll("-", ""),
        organizationId,
        updatedAt,
        publishedAt: isPublished ? updatedAt : null,
        isPublished,
        authorUserId: written.authorAgentId ? null : "linyue",
        ...written,
      });
    };
  return {
    folder: folders.map(
      ([id, name, projectId, parentId = null]): Folder => ({
        id,
        name,
        projectId,
        parentId,
        organizationId: projectId === "pier" ? "harbor" : "qingyu",
      }),
    ),
    document: [
      ...[...desktopDocuments, ...dataDocuments, ...companyDocuments].map(complete("qingyu")),
      ...labDocuments.map(complete("harbor")),
    ],
  };
}

import { api, web } from "./requests";
import { servicePath, withQuery } from "./servicePaths";
import { listReader, recordOrNull, textOf } from "./serviceRecords";

interface FolderEntry {
  id: string;
  name: string;
}

export interface DocumentEntry {
  id: string;
  slug: string;
  title: string;
  summary: string | null;
  updatedAt: string;
}

/** What the library shows: its front page, or a folder. */
export type DocsBrowsePage =
  | {
      mode: "root";
      recentDocs: DocumentEntry[];
      draftDocs: DocumentEntry[];
      /** Documents that belong to no project. */
      orgRootDocs: DocumentEntry[];
      projects: { project: FolderEntry; rootFolderId: string }[];
    }
  | {
      mode: "folder";
      /** From the top folder down to the open one. */
      breadcrumbs: FolderEntry[];
      childFolders: FolderEntry[];
      documents: DocumentEntry[];
    };

export interface RuntimeDocument extends DocumentEntry {
  body: string;
  publishedAt: string | null;
  isPublished: boolean;
  project: { id: string; name: string; accentColor: string | null } | null;
  locationBreadcrumbs: FolderEntry[];
}

interface DocumentReply {
  document: RuntimeDocument;
}

/** Without a folder, the front page. */
export function fetchRuntimeDocsBrowsePage(folderId?: string) {
  return api.get<DocsBrowsePage>(withQuery("/v1/documents/browse", { folderId }));
}

export function fetchRuntimeDocumentBySlug(slug: string) {
  const path = servicePath`/v1/documents/by-slug/${slug}`;
  return api.get<DocumentReply>(path);
}

export function createRuntimeDocument(document: {
  title: string;
  summary: string;
  folderId?: string;
}) {
  return api.post<DocumentReply>("/v1/documents", document);
}

const documentPath = (id: string) => servicePath`/v1/documents/by-id/${id}`;

/**
 * Saves a document's text. With `expectedUpdatedAt`, the `updatedAt` that the text is based on, a
 * document that somebody has changed since is refused with 409.
 */
export function updateRuntimeDocument(
  id: string,
  change: { body: string; expectedUpdatedAt?: string },
) {
  return api.patch<DocumentReply>(documentPath(id), change);
}

export function deleteRuntimeDocument(id: string) {
  return api.delete(documentPath(id));
}

const readHits = listReader({ id: textOf, title: textOf, slug: textOf });

/** Documents whose title holds the text. */
export async function searchDocuments(query: string) {
  const path = withQuery("/api/documents", { query, limit: 12 });
  return readHits(recordOrNull(await web.get(path))?.documents);
}

import type { ServiceCredentials } from "./http";
import { fetchApiJson, fetchWebAuthJson, sendJson } from "./requests";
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

export function fetchRuntimeDocsBrowsePage(
  apiBaseUrl: string,
  options: ServiceCredentials & { folderId?: string; includeDrafts?: boolean },
) {
  const path = withQuery("/v1/documents/browse", {
    folderId: options.folderId,
    includeDrafts: options.includeDrafts || undefined,
  });
  return fetchApiJson<DocsBrowsePage>(apiBaseUrl, path, options);
}

export function fetchRuntimeDocumentBySlug(
  apiBaseUrl: string,
  slug: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/documents/by-slug/${slug}`;
  return fetchApiJson<DocumentReply>(apiBaseUrl, path, credentials);
}

export function createRuntimeDocument(
  apiBaseUrl: string,
  options: ServiceCredentials & { body: { title: string; summary: string; folderId?: string } },
) {
  return sendJson<DocumentReply>("POST", apiBaseUrl, "/v1/documents", options, options.body);
}

const documentPath = (id: string) => servicePath`/v1/documents/by-id/${id}`;

/**
 * Saves a document's text. With `expectedUpdatedAt`, the `updatedAt` that the text is based on, a
 * document that somebody has changed since is refused with 409.
 */
export function updateRuntimeDocument(
  apiBaseUrl: string,
  id: string,
  options: ServiceCredentials & { body: { body: string; expectedUpdatedAt?: string } },
) {
  return sendJson<DocumentReply>("PATCH", apiBaseUrl, documentPath(id), options, options.body);
}

export function deleteRuntimeDocument(
  apiBaseUrl: string,
  id: string,
  credentials: ServiceCredentials,
) {
  return sendJson("DELETE", apiBaseUrl, documentPath(id), credentials);
}

const readHits = listReader({ id: textOf, title: textOf, slug: textOf });

/** Documents whose title holds the text. */
export async function searchDocuments(
  webBaseUrl: string,
  query: string,
  credentials: ServiceCredentials,
) {
  const path = withQuery("/api/documents", { query, limit: 12 });
  return readHits(recordOrNull(await fetchWebAuthJson(webBaseUrl, path, credentials))?.documents);
}

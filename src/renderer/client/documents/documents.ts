import { zavikConfig } from "@/bridge/serviceAddresses";
import { api, fetchWebAuthBinary } from "../requests";
import { failAs, RuntimeError } from "../runtimeErrors";
import { servicePath, withQuery } from "../servicePaths";
import {
  type FieldsOf,
  listReader,
  readFields,
  readRows,
  recordOrNull,
  recordReader,
  recordsIfAny,
  replyRecord,
  replyRecords,
  strOrNull,
  textOf,
} from "../serviceRecords";
import { listDocuments } from "./webDocuments";

const folderFields = { id: textOf, name: textOf };

type FolderEntry = FieldsOf<typeof folderFields>;

const entryFields = {
  slug: textOf,
  title: textOf,
  summary: strOrNull,
  updatedAt: textOf,
};

export interface DocumentListItem extends FieldsOf<typeof entryFields> {
  id: string;
}

/** What the library shows: its front page, or a folder. */
export type DocsBrowsePage =
  | {
      mode: "root";
      recentDocs: DocumentListItem[];
      draftDocs: DocumentListItem[];
      /** Documents that belong to no project. */
      orgRootDocs: DocumentListItem[];
      projects: { project: FolderEntry; rootFolderId: string }[];
    }
  | {
      mode: "folder";
      /** From the top folder down to the open one. */
      breadcrumbs: FolderEntry[];
      childFolders: FolderEntry[];
      documents: DocumentListItem[];
    };

function readBrowsePage(reply: unknown): DocsBrowsePage {
  const foldersIn = (name: string) => readRows(reply, name, folderFields);
  // Not every entry has an id beside its slug.
  const documentsIn = (name: string) =>
    replyRecords(reply, name).map((entry) => ({
      ...readFields(entry, entryFields),
      id: textOf(entry.id ?? entry.slug),
    }));
  if (replyRecord(reply).mode === "folder") {
    return {
      mode: "folder",
      breadcrumbs: foldersIn("breadcrumbs"),
      childFolders: foldersIn("childFolders"),
      documents: documentsIn("documents"),
    };
  }
  return {
    mode: "root",
    recentDocs: documentsIn("recentDocs"),
    draftDocs: documentsIn("draftDocs"),
    orgRootDocs: documentsIn("orgRootDocs"),
    projects: replyRecords(reply, "projects").flatMap((row) => {
      const project = recordOrNull(row.project);
      if (!project) return [];
      return {
        project: readFields(project, folderFields),
        rootFolderId: textOf(row.rootFolderId),
      };
    }),
  };
}

const documentFields = {
  id: textOf,
  slug: textOf,
  title: textOf,
  summary: strOrNull,
  body: textOf,
  /** Names the version. One without a time has an empty name, and still is not to be overwritten. */
  updatedAt: textOf,
  publishedAt: strOrNull,
  isPublished: (value: unknown) => value !== false,
  project: recordReader({ id: textOf, name: textOf, accentColor: strOrNull }),
  locationBreadcrumbs: listReader(folderFields),
};

export type RuntimeDocument = FieldsOf<typeof documentFields>;

const documentIn = (reply: unknown) => ({
  document: readFields(replyRecord(replyRecord(reply).document), documentFields),
});

/** Without a folder, the front page. */
export async function fetchRuntimeDocsBrowsePage(folderId?: string, includeDrafts?: true) {
  const path = withQuery("/v1/documents/browse", { folderId, includeDrafts });
  return readBrowsePage(await api.get(path));
}

export async function fetchRuntimeDocumentBySlug(slug: string) {
  const path = servicePath`/v1/documents/by-slug/${slug}`;
  return documentIn(await api.get(path));
}

const documentPath = (id: string) => servicePath`/v1/documents/by-id/${id}`;

export const fetchRuntimeDocumentById = async (id: string) =>
  documentIn(await api.get(documentPath(id)));

export async function createRuntimeDocument(document: {
  title: string;
  summary: string;
  folderId?: string;
}) {
  return documentIn(await api.post("/v1/documents", document));
}

/**
 * Saves a document's text. With `expectedUpdatedAt`, the `updatedAt` that the text is based on, a
 * document that somebody has changed since is refused with 409.
 */
export async function updateRuntimeDocument(
  id: string,
  change: { body: string; expectedUpdatedAt?: string },
) {
  return documentIn(await api.patch(documentPath(id), change));
}

export function deleteRuntimeDocument(id: string) {
  return api.delete(documentPath(id));
}

/** Those of a project, or of the organisation itself. */
export const fetchRuntimeDocumentFolders = (projectId?: string) =>
  api.get(withQuery("/v1/document-folders", { projectId }));

export const createRuntimeDocumentFolder = (folder: { parentId?: string; name: string }) =>
  api.post("/v1/document-folders", folder);

/** Has the service make a document of a file. That takes a while, and the reply names the job. */
export function importRuntimeDocument(
  file: File,
  place: { kind?: string; projectId?: string; folderId?: string } = {},
) {
  const form = new FormData();
  form.append("file", file);
  for (const [name, value] of Object.entries({ kind: "parsed-file", ...place })) {
    if (value) form.append(name, value);
  }
  return api.postForm("/v1/documents/import", form);
}

export const fetchRuntimeDocumentImportJob = (jobId: string) =>
  api.get(servicePath`/v1/documents/import-jobs/${jobId}`);

class RuntimeDocumentImageError extends RuntimeError {
  override readonly name = "RuntimeDocumentImageError";

  constructor(status: number) {
    super("document image", status);
  }
}

/** A picture of a document, or the bytes of it that `range` names, such as "bytes=0-1023". */
export function fetchRuntimeDocumentImage(imageId: string, range?: string) {
  const path = servicePath`/v1/media/document-images/${imageId}/file`;
  const file = fetchWebAuthBinary(zavikConfig.apiBaseUrl + path, range);
  return failAs(RuntimeDocumentImageError, file);
}

const hitFields = { id: textOf, title: textOf, slug: textOf };

/** As many as a search answers; there may be more. */
export const MOST_DOCUMENTS_FOUND = 12;

/** Documents whose title holds the text, wherever they lie. */
export async function searchDocuments(query: string) {
  const reply = await listDocuments({ query, limit: MOST_DOCUMENTS_FOUND });
  return recordsIfAny(reply, "documents").map((document) => readFields(document, hitFields));
}

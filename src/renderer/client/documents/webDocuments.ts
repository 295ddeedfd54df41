import { zavikConfig } from "@/bridge/serviceAddresses";
import { web } from "../requests";
import { servicePath, withQuery } from "../servicePaths";

// Documents as the web application serves them to its own screens.

const documentPath = (id: string) => servicePath`/api/documents/${id}`;

export const fetchDocumentBySlug = (slug: string) =>
  web.get(servicePath`/api/documents/by-slug/${slug}`);

export const fetchDocumentsTree = (project: { projectSlug?: string; projectId?: string } = {}) =>
  web.get(withQuery("/api/documents/tree", project));

export function listDocuments(
  filters: {
    q?: string;
    query?: string;
    limit?: number;
    cursor?: string;
    projectId?: string;
    folderId?: string;
    status?: string;
    mode?: string;
    searchMode?: string;
    sessionId?: string;
  } = {},
) {
  return web.get(withQuery("/api/documents", filters));
}

export const createDocument = (document: object) => web.post("/api/documents", document);

export const updateDocument = (id: string, change: object) => web.put(documentPath(id), change);

export const deleteDocument = (id: string) => web.delete(documentPath(id));

export const fetchDocumentFolders = (projectId?: string) =>
  web.get(withQuery("/api/document-folders", { projectId }));

export const createDocumentFolder = (folder: { parentId?: string; name: string }) =>
  web.post("/api/document-folders", folder);

const commentsPath = (documentId: string) => servicePath`/api/documents/${documentId}/comments`;

const commentPath = (documentId: string, commentId: string) =>
  servicePath`/api/documents/${documentId}/comments/${commentId}`;

export const fetchDocumentComments = (documentId: string) => web.get(commentsPath(documentId));

export const postDocumentComment = (documentId: string, comment: { body: string }) =>
  web.post(commentsPath(documentId), comment);

export const patchDocumentComment = (
  documentId: string,
  commentId: string,
  change: { body: string },
) => web.patch(commentPath(documentId, commentId), change);

export const deleteDocumentComment = (documentId: string, commentId: string) =>
  web.delete(commentPath(documentId, commentId));

const presencePath = (documentId: string) => servicePath`/api/documents/${documentId}/presence`;

export const fetchDocumentPresence = (documentId: string) => web.get(presencePath(documentId));

export const updateDocumentPresence = (documentId: string, state: string) =>
  web.post(presencePath(documentId), { state });

export const removeDocumentPresence = (documentId: string) => web.delete(presencePath(documentId));

export const fetchDocumentImportJob = (jobId: string) =>
  web.get(servicePath`/api/documents/import-jobs/${jobId}`);

export const embedDocument = (id: string) => web.post(servicePath`/api/documents/${id}/embed`);

/** The chat in which a document's readers ask about it. */
export const fetchDocAssistantSession = (slug: string) =>
  web.get(servicePath`/api/docs/${slug}/chat-session`);

export const buildDocumentImageFileUrl = (imageId: string) =>
  zavikConfig.webBaseUrl + servicePath`/api/documents/images/${imageId}/file`;

export const buildDocumentAttachmentFileUrl = (attachmentId: string) =>
  zavikConfig.webBaseUrl + servicePath`/api/documents/attachments/${attachmentId}/file`;

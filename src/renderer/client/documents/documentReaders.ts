import { api } from "../requests";
import { servicePath } from "../servicePaths";

// Who may read a document, who reads it now, and what they say of it.

const commentsPath = (documentId: string) =>
  servicePath`/v1/documents/by-id/${documentId}/comments`;

const commentPath = (documentId: string, commentId: string) =>
  servicePath`/v1/documents/by-id/${documentId}/comments/${commentId}`;

export const fetchRuntimeDocumentComments = (documentId: string) =>
  api.get(commentsPath(documentId));

/** A repeated call with one key makes one comment. */
export function postRuntimeDocumentComment(
  documentId: string,
  { idempotencyKey, ...comment }: { body: string; idempotencyKey?: string },
) {
  const headers = idempotencyKey ? { "Idempotency-Key": idempotencyKey } : undefined;
  return api.post(commentsPath(documentId), comment, headers);
}

export const patchRuntimeDocumentComment = (
  documentId: string,
  commentId: string,
  change: { body: string },
) => api.patch(commentPath(documentId, commentId), change);

export const deleteRuntimeDocumentComment = (documentId: string, commentId: string) =>
  api.delete(commentPath(documentId, commentId));

const presencePath = (documentId: string) =>
  servicePath`/v1/documents/by-id/${documentId}/presence`;

export const fetchRuntimeDocumentPresence = (documentId: string) =>
  api.get(presencePath(documentId));

/** Tells the others what the user does in a document. */
export const updateRuntimeDocumentPresence = (documentId: string, state: string) =>
  api.post(presencePath(documentId), { state });

export const removeRuntimeDocumentPresence = (documentId: string) =>
  api.delete(presencePath(documentId));

const audiencesPath = (documentId: string) =>
  servicePath`/v1/documents/by-id/${documentId}/audiences`;

export const listDocumentAudiences = (documentId: string) => api.get(audiencesPath(documentId));

export const addDocumentAudience = (
  documentId: string,
  audience: { subjectType: string; subjectId: string; permission: string },
) => api.post(audiencesPath(documentId), audience);

export const removeDocumentAudience = (documentId: string, audienceId: string) =>
  api.delete(servicePath`/v1/documents/by-id/${documentId}/audiences/${audienceId}`);

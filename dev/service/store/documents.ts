export interface Folder {
  id: string;
  organizationId: string;
  name: string;
  parentId: string | null;
  projectId: string | null;
}

export interface Document {
  id: string;
  organizationId: string;
  slug: string;
  title: string;
  summary: string | null;
  body: string;
  updatedAt: string;
  publishedAt: string | null;
  /** A document that isn't published is a draft. */
  isPublished: boolean;
  folderId: string | null;
  authorUserId: string | null;
  authorAgentId: string | null;
}

export type FileKind = "chatAttachment" | "documentImage" | "documentAttachment" | "imageAsset";

export interface StoredFile {
  id: string;
  organizationId: string;
  kind: FileKind;
  fileName: string;
  mimeType: string;
  bytes: Uint8Array<ArrayBuffer>;
}

type NewDocument = Pick<Document, "id" | "organizationId" | "slug" | "title" | "updatedAt"> &
  Partial<Document>;

/** An empty draft, apart from what is said otherwise. */
export function completeDocument(written: NewDocument): Document {
  return {
    summary: null,
    body: "",
    publishedAt: null,
    isPublished: false,
    folderId: null,
    authorUserId: null,
    authorAgentId: null,
    ...written,
  };
}

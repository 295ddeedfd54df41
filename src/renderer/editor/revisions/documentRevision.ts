import { createContext, useContext } from "react";

/** A change that an agent proposes to a text. Offsets count the characters of its words. */
export interface DocumentRevisionHunk {
  id: string;
  startOffset: number;
  endOffset: number;
  /** What stands there in its place; empty for a deletion. */
  after: string;
  reason?: string;
}

/** A review of proposed changes, which a screen offers to the editors in it. */
export interface DocumentRevision {
  activeRevision: { payload: { documentId: string } } | null;
  pendingHunks: DocumentRevisionHunk[];
  selectedHunkId: string | null;
  setSelectedHunkId(hunkId: string): void;
}

export const DocumentRevisionContext = createContext<DocumentRevision | null>(null);
export const useDocumentRevisionOptional = () => useContext(DocumentRevisionContext);

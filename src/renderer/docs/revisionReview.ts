import { useMemo, useState } from "react";
import {
  acceptHunk,
  acceptHunks,
  openRevision,
  useOpenedRevision,
} from "@/renderer/client/documentRevisions";
import type { RuntimeDocument } from "@/renderer/client/documents";
import { stripDocumentBodyLeadHeading } from "@/renderer/editor/documentBody";
import { useAction } from "@/renderer/kit/action";
import type { useDocumentSync } from "./documentSync";

/** What the revision that is open for a document would change in it, while its text is read. */
export function useRevisionReview(
  { id, title }: RuntimeDocument,
  { body, saveRevised }: ReturnType<typeof useDocumentSync>,
  isRead: boolean,
) {
  const opened = useOpenedRevision(id);
  const revision = isRead ? opened : null;
  const [selectedId, select] = useState<string | null>(null);
  const { run, busy, error, reset } = useAction();

  const hunks = useMemo(() => {
    if (!revision) return [];
    return revision.hunks.flatMap((hunk) => {
      const revised = acceptHunk(body, revision, hunk);
      if (revised === null) return [];
      return { ...hunk, revisedValue: stripDocumentBodyLeadHeading(revised, title) };
    });
  }, [revision, body, title]);
  const selected = hunks.find((hunk) => hunk.id === selectedId) ?? hunks[0];

  const accept = (chosen: typeof hunks) =>
    run(async () => {
      if (!revision) return;
      let left = revision;
      await saveRevised((newest) => {
        const accepted = acceptHunks(newest, revision, chosen);
        left = accepted.left;
        return accepted.body;
      });
      openRevision(left);
    });

  /** Without a selected one, those that have no place in the text any more. */
  function ignore() {
    reset();
    const left = selected ? revision?.hunks.filter((hunk) => hunk.id !== selected.id) : [];
    if (revision && left) openRevision({ ...revision, hunks: left });
  }

  // What is being saved stands in the text already.
  const lostCount = busy ? 0 : (revision?.hunks.length ?? 0) - hunks.length;
  return { hunks, lostCount, selected, select, accept, ignore, busy, error };
}

export type RevisionReview = ReturnType<typeof useRevisionReview>;

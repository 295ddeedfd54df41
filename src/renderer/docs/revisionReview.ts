import { useMemo, useState } from "react";
import { decideHunks, useOpenedRevision } from "@/renderer/client/documents/documentRevisions";
import type { RuntimeDocument } from "@/renderer/client/documents/documents";
import { acceptHunk, acceptHunks } from "@/renderer/client/documents/proposedHunks";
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
    return revision.undecided.flatMap((hunk) => {
      const revised = acceptHunk(body, revision, hunk);
      if (revised === null) return [];
      return { ...hunk, revisedValue: stripDocumentBodyLeadHeading(revised, title) };
    });
  }, [revision, body, title]);
  // Whoever has decided one goes on with the next.
  const numberOf = (hunkId: string | null) =>
    revision?.hunks.findIndex(({ id }) => id === hunkId) ?? -1;
  const selected = hunks.find(({ id }) => numberOf(id) >= numberOf(selectedId)) ?? hunks[0];

  const accept = (ids: string[]) =>
    run(async () => {
      if (!revision) return;
      let accepted: string[] = [];
      await saveRevised((newest) => {
        const revised = acceptHunks(newest, revision, ids);
        accepted = revised.accepted;
        return revised.body;
      });
      decideHunks(revision, accepted);
    });

  /** Without a selected one, those that have no place in the text any more. */
  function ignore() {
    reset();
    if (!revision) return;
    decideHunks(
      revision,
      (selected ? [selected] : revision.undecided).map(({ id }) => id),
    );
  }

  // What is being saved stands in the text already.
  const lostCount = busy ? 0 : (revision?.undecided.length ?? 0) - hunks.length;
  return { hunks, lostCount, selected, select, accept, ignore, busy, error };
}

export type RevisionReview = ReturnType<typeof useRevisionReview>;

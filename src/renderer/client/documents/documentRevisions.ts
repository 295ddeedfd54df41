import { createPassingStore } from "../session/ownedStore";
import { type Proposal, type ProposedHunk, type ReadProposal, readProposal } from "./proposedHunks";

/** What an agent would change in a document. */
interface ProposedRevision extends Proposal {
  revisionId: string;
  documentId: string;
}

interface OpenedRevision extends ProposedRevision, ReadProposal {
  /** Those that the user has neither accepted nor ignored. */
  undecided: ProposedHunk[];
}

const revisions = createPassingStore<Record<string, OpenedRevision>>(() => ({}));

/** Has the revision shown in its document, in place of the last one. */
export const openRevision = (revision: ProposedRevision) =>
  revisions.set((all) => {
    const opened = { ...revision, ...readProposal(revision), undecided: revision.hunks };
    return { ...all, [revision.documentId]: opened };
  });

export const useOpenedRevision = (documentId: string) =>
  revisions.use((all) => all[documentId] ?? null);

/** Lets go of passages, unless another revision has been opened while they were saved. */
export const decideHunks = ({ documentId, revisionId }: OpenedRevision, ids: string[]) =>
  revisions.set((all) => {
    const opened = all[documentId];
    if (opened?.revisionId !== revisionId) return all;
    const undecided = opened.undecided.filter(({ id }) => !ids.includes(id));
    return { ...all, [documentId]: { ...opened, undecided } };
  });

import { ifText, recordOrNull, recordReader, stringArray } from "@/renderer/client/serviceRecords";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";

const DOC_OFFLINE_STORAGE_KEY = "zavik.desktop.docOffline.v1";

/** A text that waits on this computer until the service can be reached. */
interface DocumentOfflineDraft {
  documentId: string;
  slug: string;
  title: string;
  body: string;
  /** The service's text that this one was made from, and its version. */
  baseBody: string;
  baseUpdatedAt: string;
  /** Fingerprints of the own texts that the service may have got in its place, this one included. */
  sent: string[];
  /** False for a draft that has nothing to save. */
  dirty: boolean;
  savedLocallyAt: string;
}

type Drafts = Record<string, DocumentOfflineDraft>;

const writtenText = (value: unknown) => ifText(value) ?? "";

const normalizeDraft = recordReader({
  documentId: writtenText,
  slug: writtenText,
  title: writtenText,
  body: writtenText,
  baseBody: writtenText,
  baseUpdatedAt: writtenText,
  sent: stringArray,
  dirty: Boolean,
  savedLocallyAt: writtenText,
});

function readDrafts(value: unknown): Drafts {
  const entries = Object.entries(recordOrNull(value) ?? {}).flatMap(([id, stored]) => {
    const draft = normalizeDraft(stored);
    return draft?.documentId ? [[id, draft] as const] : [];
  });
  return Object.fromEntries(entries);
}

const drafts = createOwnedStore<Drafts>(() => ({}), {
  key: DOC_OFFLINE_STORAGE_KEY,
  check: readDrafts,
  formOfEach: (draft) => draft,
});

/** The drafts of whoever works here now; nobody else finds, sends or replaces them. */
export function openOfflineDrafts() {
  const own = drafts.present();
  const without = (documentId: string) => {
    const { [documentId]: _, ...others } = own.get();
    return others;
  };
  return {
    read(documentId: string) {
      const draft = own.get()[documentId];
      return draft?.dirty ? draft : null;
    },
    all: () => Object.values(own.get()).filter(({ dirty }) => dirty),
    /** Where the computer has no room for it, the last one stays. */
    write(draft: DocumentOfflineDraft) {
      const before = own.get();
      own.set({ ...before, [draft.documentId]: draft });
      if (!own.isStored(draft.documentId)) own.set(before);
    },
    clear(documentId: string) {
      if (documentId in own.get()) own.set(without(documentId));
    },
  };
}

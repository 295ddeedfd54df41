import type { RuntimeDocument } from "@/renderer/client/documents/documents";
import { openEdit } from "@/renderer/client/interruptedEdits";
import { addTyped } from "@/renderer/client/mergedText";
import { fingerprintOf } from "@/renderer/kit/fingerprint";
import { createStore } from "@/renderer/kit/store";
import { openOfflineDrafts } from "./documentDrafts";

/** The service's text that the own one is made from. */
interface Base {
  savedBody: string;
  /** Its version. */
  baseUpdatedAt: string;
  /** Fingerprints of the own texts that were sent to replace it, of which any may have arrived. */
  sent: string[];
}

interface TextState extends Base {
  /** The text as it is read or edited. */
  body: string;
  /** The text that the user has ordered to save, as long as the service does not have it. */
  storedBody: string | null;
  /** Somebody else has changed the document: when, and what it says since. */
  conflict: { currentUpdatedAt: string; body: string } | null;
}

type Version = Pick<RuntimeDocument, "body" | "updatedAt">;
export type OpenedDocument = Version & Pick<RuntimeDocument, "id" | "slug" | "title">;

/** Whether there is anything that the service does not have. */
export const canSave = ({ body, savedBody, storedBody }: TextState) =>
  body !== savedBody || storedBody !== null;

/** Whether a text would be lost with the screen. */
export const hasUnstoredText = ({ body, storedBody, savedBody }: TextState) =>
  body !== (storedBody ?? savedBody);

/**
 * The text of a document as it is here: typed, then waiting from the order to save it on, then saved.
 * What is typed and what waits are found again after a crash, by their writer alone.
 */
export function openDocumentText(opened: OpenedDocument) {
  const { id, slug, title } = opened;
  const drafts = openOfflineDrafts();
  const draft = drafts.read(id);
  const edit = openEdit<Base & { body: string }>(`document:${id}`);
  const { savedBody, baseUpdatedAt, sent } = edit.found ?? {
    savedBody: draft?.baseBody ?? opened.body,
    baseUpdatedAt: draft?.baseUpdatedAt ?? opened.updatedAt,
    sent: draft?.sent ?? [],
  };
  const store = createStore<TextState>({
    body: edit.found?.body ?? draft?.body ?? opened.body,
    storedBody: draft?.body ?? null,
    savedBody,
    baseUpdatedAt,
    sent,
    conflict: null,
  });
  const change = (news: Partial<TextState>) => store.set((state) => ({ ...state, ...news }));
  /** What others have written while something is unsaved here. */
  let unseen: Version | null = null;

  /** Has a text wait for the service, and this computer keep it. What is saved need not wait. */
  function keep(body: string | null) {
    const { savedBody, baseUpdatedAt, sent } = store.get();
    const storedBody = body === savedBody ? null : body;
    change({ storedBody });
    if (storedBody === null) return drafts.clear(id);
    drafts.write({
      documentId: id,
      slug,
      title,
      body: storedBody,
      baseBody: savedBody,
      baseUpdatedAt,
      sent: [...sent, fingerprintOf(storedBody)],
      dirty: true,
      savedLocallyAt: new Date().toISOString(),
    });
  }

  /** The service has this text now: what is unsaved here is made from it, or is the same. */
  function goOnFrom({ body: savedBody, updatedAt }: Version) {
    const { body, storedBody } = store.get();
    unseen = null;
    change({
      body: canSave(store.get()) ? body : savedBody,
      savedBody,
      baseUpdatedAt: updatedAt,
      sent: [],
      conflict: null,
    });
    keep(storedBody);
  }

  /** Whether the service's text comes from here. Somebody else's is not to be written over. */
  function isOwn({ body }: Version) {
    const { savedBody, sent } = store.get();
    return body === savedBody || sent.includes(fingerprintOf(body));
  }

  /** The document has been loaded. */
  function take(version: Version) {
    // A load may have begun before the last save.
    if (Date.parse(version.updatedAt) <= Date.parse(store.get().baseUpdatedAt)) return;
    if (isOwn(version) || !canSave(store.get())) goOnFrom(version);
    else unseen = version;
  }

  /**
   * An edit has begun on the text that was here, and only now comes what others had written before. What has
   * been typed meanwhile, a few letters, goes into that.
   */
  function takeBelow(version: Version) {
    take(version);
    const { body, savedBody, storedBody, sent } = store.get();
    const isTyped = unseen === version && sent.length === 0 && (storedBody ?? body) === body;
    const laid = isTyped ? addTyped(body, savedBody, version.body) : null;
    if (laid === null) return;
    goOnFrom(version);
    change({ body: laid });
    if (storedBody !== null) keep(laid);
  }

  /** Back to the text that waits here, or else to the last saved one. */
  function cancel() {
    const { storedBody, savedBody } = store.get();
    change({ body: storedBody ?? savedBody });
    if (unseen) take(unseen);
  }

  /** Stands on a screen, until the user leaves it, and with it what is only typed. */
  function follow() {
    const end = edit.follow(store, () => {
      const { body, savedBody, baseUpdatedAt, sent } = store.get();
      return hasUnstoredText(store.get()) ? { body, savedBody, baseUpdatedAt, sent } : null;
    });
    return () => {
      end();
      cancel();
    };
  }

  take(opened);
  return {
    get: store.get,
    use: store.use,
    change,
    keep,
    /** Whether the next start would find the text that waits. */
    isKept: () => drafts.read(id)?.body === store.get().storedBody,
    goOnFrom,
    isOwn,
    take,
    takeBelow,
    cancel,
    follow,
  };
}

import { useEffect, useState } from "react";
import {
  deleteRuntimeDocument,
  fetchRuntimeDocumentBySlug,
  type RuntimeDocument,
  updateRuntimeDocument,
} from "@/renderer/client/documents/documents";
import { isRetryableDesktopFetchError, refusalOf } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { openEdit } from "@/renderer/client/interruptedEdits";
import { addTyped } from "@/renderer/client/mergedText";
import { carryOut } from "@/renderer/client/orders";
import { reloadInTime } from "@/renderer/client/patience";
import { inMemberScope, memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { fingerprintOf } from "@/renderer/kit/fingerprint";
import { inOrder } from "@/renderer/kit/queue";
import { createStore } from "@/renderer/kit/store";
import { toast } from "@/renderer/kit/toast";
import { openOfflineDrafts } from "./documentDrafts";

/** The service's text that the own one is made from. */
interface Base {
  savedBody: string;
  /** Its version. */
  baseUpdatedAt: string;
  /** Fingerprints of the own texts that were sent to replace it, of which any may have arrived. */
  sent: string[];
}

interface SyncState extends Base {
  /** The text as it is read or edited. */
  body: string;
  /** The text that the user has ordered to save, as long as the service does not have it. */
  storedBody: string | null;
  /** Somebody else has changed the document; when. */
  conflict: { currentUpdatedAt: string } | null;
}

type Version = Pick<RuntimeDocument, "body" | "updatedAt">;
type OpenedDocument = Version & Pick<RuntimeDocument, "id" | "slug" | "title">;

/** Whether there is anything that the service does not have. */
const canSave = ({ body, savedBody, storedBody }: SyncState) =>
  body !== savedBody || storedBody !== null;

/** Whether a text would be lost with the screen. */
export const hasUnstoredText = ({ body, storedBody, savedBody }: SyncState) =>
  body !== (storedBody ?? savedBody);

const isConflict = (error: unknown): error is DesktopHttpError =>
  error instanceof DesktopHttpError && error.status === 409;

function parseConflictCurrentUpdatedAt(refusal: DesktopHttpError, fallback: string) {
  const { currentUpdatedAt } = refusalOf(refusal) ?? {};
  return typeof currentUpdatedAt === "string" && currentUpdatedAt ? currentUpdatedAt : fallback;
}

const TELLING_MS = 10_000;

/** Tells what has become of a save whose screen has gone. */
function tellOfUnsaved(title: string, isKept: boolean) {
  const text = getDesktopPagesMessages(readStoredLocale());
  const message = isKept ? text.docDetailKeptHere : text.docDetailLost;
  toast.warning(formatDesktopPagesMessage(message, { title }), TELLING_MS);
}

/**
 * Keeps the text of a document in step with the service. What is typed becomes a text that waits when
 * the user saves it, and the saved one when the service has it.
 */
export function createDocumentSync(opened: OpenedDocument) {
  const { id, slug, title } = opened;
  const member = memberSignal();
  const drafts = openOfflineDrafts();
  const draft = drafts.read(id);
  const edit = openEdit<Base & { body: string }>(`document:${id}`);
  const { savedBody, baseUpdatedAt, sent } = edit.found ??
    draft ?? { savedBody: opened.body, baseUpdatedAt: opened.updatedAt, sent: [] };
  const store = createStore<SyncState>({
    body: edit.found?.body ?? draft?.body ?? opened.body,
    storedBody: draft?.body ?? null,
    savedBody,
    baseUpdatedAt,
    sent,
    conflict: null,
  });
  const change = (news: Partial<SyncState>) => store.set((state) => ({ ...state, ...news }));
  /** The screen that shows the text; null once it has gone. */
  let screen: object | null = null;
  /** What others have written while something is unsaved here. */
  let unseen: Version | null = null;
  /** The service does not take the text that waits; its writer is to see why. */
  let isRefused = false;

  /** Has a text wait for the service, and this computer keep it. A saved one need not wait. */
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
      savedBody,
      baseUpdatedAt,
      sent: [...sent, fingerprintOf(storedBody)],
      dirty: true,
      savedLocallyAt: new Date().toISOString(),
    });
  }

  /** Whether the next start would find the text that waits. */
  const isKept = () => drafts.read(id)?.body === store.get().storedBody;

  /** The service has this text now: what is unsaved here is made from it, or is the same. */
  function goOnFrom({ body: savedBody, updatedAt }: Version) {
    const { body, storedBody, baseUpdatedAt, sent } = store.get();
    unseen = null;
    change({
      body: canSave(store.get()) ? body : savedBody,
      savedBody,
      baseUpdatedAt: updatedAt,
      sent: updatedAt === baseUpdatedAt ? sent : [],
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

  /** Back to the text that waits here, or else to the last saved one. */
  function cancel() {
    const { storedBody, savedBody } = store.get();
    change({ body: storedBody ?? savedBody });
    if (unseen) take(unseen);
  }

  async function load() {
    member.throwIfAborted();
    const { document } = await fetchRuntimeDocumentBySlug(slug);
    return document;
  }

  async function send(body: string, expectedUpdatedAt?: string) {
    member.throwIfAborted();
    change({ sent: [...new Set([...store.get().sent, fingerprintOf(body)])] });
    const { document } = await updateRuntimeDocument(id, { body, expectedUpdatedAt });
    goOnFrom({ body, updatedAt: document.updatedAt });
  }

  /**
   * Sends the text that waits, unless somebody else has changed the one that it is made from; then the
   * user decides. An own save whose answer was lost is no conflict, nor are another name or place.
   */
  async function sendWaiting(): Promise<void> {
    const { storedBody, baseUpdatedAt } = store.get();
    if (storedBody === null) return;
    try {
      await send(storedBody, baseUpdatedAt);
    } catch (error) {
      if (!isConflict(error)) throw error;
      const currentUpdatedAt = parseConflictCurrentUpdatedAt(error, baseUpdatedAt);
      // While it can't be read, nobody knows whose change it is.
      const { body, updatedAt } = await load();
      const now = { body, updatedAt: updatedAt || currentUpdatedAt };
      if (!isOwn(now) || now.updatedAt === baseUpdatedAt) {
        return change({ conflict: { currentUpdatedAt } });
      }
      goOnFrom(now);
      return sendWaiting();
    }
  }

  const inTurn = (write: () => Promise<void>) => inOrder(`document:${id}`, write);

  /**
   * Saves what the user has ordered to save. Until the service has it, it waits, whatever becomes of the
   * screen and the client; only a text whose writer sees why it could not be saved is theirs again.
   */
  async function order(write: (body: string) => Promise<void>) {
    const orderedOn = screen;
    const { body, storedBody: before } = store.get();
    keep(body);
    try {
      await inTurn(() => write(body));
    } catch (error) {
      if (screen === orderedOn && !member.aborted) keep(before);
      throw error;
    } finally {
      const isSeen = screen === orderedOn || member.aborted;
      if (!isSeen && store.get().storedBody !== null) tellOfUnsaved(title, isKept());
    }
  }

  async function save() {
    try {
      await sendWaiting();
    } catch (error) {
      if (!isRetryableDesktopFetchError(error)) throw error;
      if (isKept()) return;
      const { docDetailSaveError } = getDesktopPagesMessages(readStoredLocale());
      throw new Error(docDetailSaveError, { cause: error });
    }
  }

  async function sendDraft() {
    if (isRefused || store.get().conflict) return;
    try {
      await sendWaiting();
    } catch (error) {
      isRefused = !isRetryableDesktopFetchError(error);
      throw error;
    }
  }

  /**
   * Has an edit that has just begun go on with what others have written before. It begins at once, also
   * when that takes its time: what has been typed by then is laid on it.
   */
  async function catchUp() {
    const newest = await reloadInTime(load);
    if (!newest) return;
    take(newest);
    const { body, savedBody, storedBody, sent } = store.get();
    const isTyped = unseen === newest && sent.length === 0 && (storedBody ?? body) === body;
    const laid = isTyped ? addTyped(body, savedBody, newest.body) : null;
    if (laid === null) return;
    goOnFrom(newest);
    change({ body: laid });
    if (storedBody !== null) keep(laid);
  }

  async function discardLocal() {
    const newest = await load();
    keep(null);
    change({ body: store.get().savedBody });
    goOnFrom(newest);
  }

  /** Saves what `revise` makes of the newest text. An own text that waits here goes first. */
  async function saveRevised(revise: (body: string) => string): Promise<void> {
    if (!store.get().conflict) await sendWaiting();
    take(await load());
    // Nobody has ordered to save what is typed meanwhile, and a conflict is the user's to decide.
    if (canSave(store.get())) return;
    const { body: before, baseUpdatedAt } = store.get();
    const body = revise(before);
    if (body === before) return;
    change({ body });
    try {
      await carryOut(
        () => send(body, baseUpdatedAt),
        async () => {
          take(await load());
          if (store.get().savedBody !== body) throw new Error("It has not been saved yet");
        },
      );
    } catch (error) {
      if (store.get().body === body) change({ body: before });
      if (!isConflict(error)) throw error;
      take(await load());
      if (store.get().baseUpdatedAt === baseUpdatedAt) throw error;
      return saveRevised(revise);
    }
  }

  async function remove() {
    member.throwIfAborted();
    await deleteRuntimeDocument(id);
    keep(null);
  }

  /** Stands on a screen, until the user has left it, and with it what is not saved. */
  function follow() {
    const own = {};
    screen = own;
    isRefused = false;
    change({ conflict: null });
    // A failure leaves the text where it is.
    inTurn(sendDraft).catch(() => {});
    const endEdit = edit.follow(store, () => {
      const { body, savedBody, baseUpdatedAt, sent } = store.get();
      return hasUnstoredText(store.get()) ? { body, savedBody, baseUpdatedAt, sent } : null;
    });
    return () => {
      endEdit();
      if (screen !== own) return;
      screen = null;
      cancel();
    };
  }

  take(opened);
  return {
    get: store.get,
    use: store.use,
    take,
    setBody: (body: string) => change({ body }),
    cancel,
    catchUp: () => inTurn(catchUp),
    /** Without a connection the text waits on this computer until there is one. */
    save: () => order(save),
    resolveConflictKeepLocal: () => order((body) => send(body)),
    resolveConflictDiscardLocal: () => inTurn(discardLocal),
    saveRevised: (revise: (body: string) => string) => inTurn(() => saveRevised(revise)),
    remove: () => inTurn(remove),
    sendDraft: () => inTurn(sendDraft),
    follow,
  };
}

/** One for each document that has been opened here or waits to be saved. */
const syncs = inMemberScope(() => new Map<string, ReturnType<typeof createDocumentSync>>());

export function openDocumentSync(document: OpenedDocument) {
  const known = syncs().get(document.id);
  known?.take(document);
  const sync = known ?? createDocumentSync(document);
  syncs().set(document.id, sync);
  return sync;
}

/** Sends all that waits on this computer, also for documents that are not open. */
export async function sendDrafts() {
  const sent = openOfflineDrafts()
    .all()
    .map(({ documentId: id, slug, title, savedBody: body, baseUpdatedAt: updatedAt }) =>
      openDocumentSync({ id, slug, title, body, updatedAt }).sendDraft(),
    );
  await Promise.allSettled(sent);
}

/** The text of a document. Its component belongs to this one document, with its id as `key`. */
export function useDocumentSync(document: RuntimeDocument) {
  const [sync] = useState(() => openDocumentSync(document));
  useEffect(() => sync.follow(), [sync]);
  useEffect(() => sync.take(document), [sync, document]);
  const state = sync.use();
  return { ...sync, ...state, canSave: canSave(state) };
}

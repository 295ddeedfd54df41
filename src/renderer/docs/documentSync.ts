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
import { inMemberScope, memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { isTextLetGo } from "@/renderer/kit/leaving";
import { inOrder } from "@/renderer/kit/queue";
import { createStore } from "@/renderer/kit/store";
import { toast } from "@/renderer/kit/toast";
import { openOfflineDrafts } from "./documentDrafts";

interface SyncState {
  /** The text as it is read or edited. */
  body: string;
  /** The service's text that this one is made from. */
  savedBody: string;
  /** The text that waits on this computer for the service. */
  storedBody: string | null;
  /** Its version. */
  baseUpdatedAt: string;
  /** Somebody else has changed the document; when. */
  conflict: { currentUpdatedAt: string } | null;
}

const isConflict = (error: unknown): error is DesktopHttpError =>
  error instanceof DesktopHttpError && error.status === 409;

function parseConflictCurrentUpdatedAt(refusal: DesktopHttpError, fallback: string) {
  const { currentUpdatedAt } = refusalOf(refusal) ?? {};
  return typeof currentUpdatedAt === "string" && currentUpdatedAt ? currentUpdatedAt : fallback;
}

type TypedText = Pick<SyncState, "body" | "savedBody" | "baseUpdatedAt">;

const TELLING_MS = 10_000;

/** Tells what has become of a save whose screen has gone. */
function tellOfUnsaved(title: string, isKept: boolean) {
  const text = getDesktopPagesMessages(readStoredLocale());
  const message = isKept ? text.docDetailKeptHere : text.docDetailLost;
  toast.warning(formatDesktopPagesMessage(message, { title }), TELLING_MS);
}

/** Own texts whose saves nobody has answered, by their documents. Any of them may have arrived. */
const unansweredTexts = inMemberScope(() => new Map<string, Set<string>>());

/** Keeps the text of an open document in step with the service. */
export function createDocumentSync({ id, slug, title, body, updatedAt }: RuntimeDocument) {
  /** The screen that shows the text; null once it has gone. */
  let screen: object | null = null;
  let writes = 0;
  const member = memberSignal();
  const present = presentSyncs();
  const drafts = openOfflineDrafts();
  const found = drafts.read(id);
  // A text that has arrived after all needs no draft.
  if (found?.body === body) drafts.clear(id);
  const draft = found?.body === body ? null : found;
  const unanswered = unansweredTexts().get(id) ?? new Set(draft && [draft.body]);
  unansweredTexts().set(id, unanswered);
  const edit = openEdit<TypedText>(`document:${id}`);
  const typed = edit.found?.body === body ? undefined : edit.found;
  const store = createStore<SyncState>({
    body: typed?.body ?? draft?.body ?? body,
    savedBody: draft?.baseBody ?? typed?.savedBody ?? body,
    storedBody: draft?.body ?? null,
    baseUpdatedAt: draft?.baseUpdatedAt ?? typed?.baseUpdatedAt ?? updatedAt,
    conflict: null,
  });
  const change = (news: Partial<SyncState>) => store.set((state) => ({ ...state, ...news }));

  /** The service holds this text now. What was typed since stays, and is unsaved. */
  function settle(savedBody: string, baseUpdatedAt: string) {
    drafts.clear(id);
    unanswered.clear();
    change({ savedBody, baseUpdatedAt, storedBody: null, conflict: null });
  }

  function replaceBy({ body, updatedAt }: RuntimeDocument) {
    settle(body, updatedAt);
    change({ body });
  }

  /** A reload has brought the document. What is unsaved stays until its save finds the newer one. */
  function take(document: RuntimeDocument) {
    const { baseUpdatedAt } = store.get();
    const isNewer = Date.parse(document.updatedAt) > Date.parse(baseUpdatedAt);
    if (isNewer && !canSave(store.get())) replaceBy(document);
  }

  /** Keeps the text on this computer; answers whether there was room for it. */
  function storeDraft() {
    const { body, savedBody, baseUpdatedAt } = store.get();
    const isStored = drafts.write({
      documentId: id,
      slug,
      title,
      body,
      baseBody: savedBody,
      baseUpdatedAt,
      dirty: true,
      savedLocallyAt: new Date().toISOString(),
    });
    if (isStored) change({ storedBody: body });
    return isStored;
  }

  async function load() {
    member.throwIfAborted();
    const { document } = await fetchRuntimeDocumentBySlug(slug);
    return document;
  }

  async function send(body: string, expectedUpdatedAt?: string) {
    member.throwIfAborted();
    unanswered.add(body);
    const { document } = await updateRuntimeDocument(id, { body, expectedUpdatedAt });
    settle(body, document.updatedAt);
  }

  /**
   * Sends a text unless somebody else has changed the one that it is made from; then that is a
   * conflict. An own save whose answer was lost is none, nor are another name or place.
   */
  async function sendUnlessChanged(body: string): Promise<void> {
    const { baseUpdatedAt, savedBody } = store.get();
    try {
      await send(body, baseUpdatedAt);
    } catch (error) {
      if (!isConflict(error)) throw error;
      // While it can't be read, nobody knows whose change it is.
      const now = await load();
      if (now.body === body) return settle(body, now.updatedAt);
      const isOurs = unanswered.has(now.body) || now.body === savedBody;
      if (isOurs && now.updatedAt !== baseUpdatedAt) {
        change({ savedBody: now.body, baseUpdatedAt: now.updatedAt });
        return sendUnlessChanged(body);
      }
      const currentUpdatedAt = parseConflictCurrentUpdatedAt(error, baseUpdatedAt);
      change({ conflict: { currentUpdatedAt } });
      storeDraft();
    }
  }

  async function save() {
    try {
      await sendUnlessChanged(store.get().body);
    } catch (error) {
      if (!isRetryableDesktopFetchError(error)) throw error;
      if (storeDraft()) return;
      const { docDetailSaveError } = getDesktopPagesMessages(readStoredLocale());
      throw new Error(docDetailSaveError, { cause: error });
    }
  }

  /** On a conflict the user decides. */
  async function sendDraft() {
    const { storedBody, conflict } = store.get();
    if (storedBody !== null && !conflict) await sendUnlessChanged(storedBody);
  }

  async function discardLocal() {
    replaceBy(await load());
  }

  /** Saves what `revise` makes of the newest text. An own text that waits here goes first. */
  async function saveRevised(revise: (body: string) => string): Promise<void> {
    await sendDraft();
    take(await load());
    // Nobody has ordered to save what is typed meanwhile, and a conflict is the user's to decide.
    if (canSave(store.get())) return;
    const { body: before, baseUpdatedAt } = store.get();
    const body = revise(before);
    if (body === before) return;
    change({ body });
    try {
      await send(body, baseUpdatedAt);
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
    drafts.clear(id);
  }

  /** Whoever opens the document meanwhile goes on with the text that is being sent. */
  async function inTurn(write: () => Promise<void>) {
    writes += 1;
    present.set(id, sync);
    try {
      await inOrder(`document:${id}`, write);
    } finally {
      writes -= 1;
      letGo();
    }
  }

  function letGo() {
    if (writes === 0 && !screen && present.get(id) === sync) present.delete(id);
  }

  /**
   * Saves by `write` what the user has ordered to save. When it fails and its screen has gone
   * meanwhile, nobody sees that any more: then the text is kept.
   */
  async function order(write: () => Promise<void>): Promise<void> {
    const orderedOn = screen;
    const ended = new AbortController();
    // Nobody would learn what has become of it when the client is closed now.
    window.addEventListener("pagehide", () => storeDraft(), { signal: ended.signal });
    let isDone = false;
    try {
      await inTurn(write);
      isDone = true;
    } finally {
      ended.abort();
      const { conflict, storedBody } = store.get();
      const isSaved = isDone && !conflict && storedBody === null;
      if (screen !== orderedOn && !isSaved) {
        const isKept = storeDraft();
        // Whoever works here by now has not written it.
        if (!member.aborted) tellOfUnsaved(title, isKept);
      }
    }
  }

  /** Stands on a screen, and follows the session, which may end without a question. */
  function follow() {
    const onSessionEnd = () => {
      if (hasUnstoredText(store.get()) && !isTextLetGo()) storeDraft();
    };
    const own = {};
    screen = own;
    present.set(id, sync);
    // The service has just answered with the document. A failure leaves the draft where it is.
    sync.sendDraft().catch(() => {});
    member.addEventListener("abort", onSessionEnd);
    const endEdit = edit.follow(store, () => {
      const { body, savedBody, baseUpdatedAt } = store.get();
      return hasUnstoredText(store.get()) ? { body, savedBody, baseUpdatedAt } : null;
    });
    return () => {
      endEdit();
      if (screen === own) screen = null;
      refusedDrafts().delete(id);
      letGo();
      member.removeEventListener("abort", onSessionEnd);
    };
  }

  const sync = {
    /** A crash has interrupted its writer. */
    isInterrupted: typed !== undefined,
    get: store.get,
    use: store.use,
    take,
    setBody: (body: string) => change({ body }),
    /** Back to the text that waits here, or else to the last saved one. */
    cancel: () => change({ body: store.get().storedBody ?? store.get().savedBody }),
    /** Without a connection the text is kept on this computer until there is one. */
    save: () => order(save),
    resolveConflictKeepLocal: () => order(() => send(store.get().body)),
    resolveConflictDiscardLocal: () => inTurn(discardLocal),
    saveRevised: (revise: (body: string) => string) => inTurn(() => saveRevised(revise)),
    remove: () => inTurn(remove),
    sendDraft: () => inTurn(sendDraft),
    follow,
  };
  return sync;
}

type DocumentSync = ReturnType<typeof createDocumentSync>;

/** Those whose text stands on a screen or is on its way to the service, by their documents. */
const presentSyncs = inMemberScope(() => new Map<string, DocumentSync>());

export const openDocumentSync = (document: RuntimeDocument) =>
  presentSyncs().get(document.id) ?? createDocumentSync(document);

/** The documents that nobody has opened since their waiting text was refused or in conflict. */
const refusedDrafts = inMemberScope(() => new Set<string>());

/**
 * Sends what waits on this computer, also for documents that are not open. What is refused waits for
 * its document to be opened.
 */
export async function sendDrafts() {
  const drafts = openOfflineDrafts().all();
  const refused = refusedDrafts();
  const sent = drafts.map(async ({ documentId, slug }) => {
    const present = presentSyncs().get(documentId);
    if (present) return present.sendDraft();
    if (refused.has(documentId)) return;
    try {
      const { document } = await fetchRuntimeDocumentBySlug(slug);
      const sync = openDocumentSync(document);
      await sync.sendDraft();
      if (sync.get().conflict) refused.add(documentId);
    } catch (error) {
      if (!isRetryableDesktopFetchError(error)) refused.add(documentId);
    }
  });
  await Promise.allSettled(sent);
}

const canSave = ({ body, savedBody, storedBody }: SyncState) =>
  body !== savedBody || storedBody !== null;

/** Whether a text would be lost with the screen. */
export const hasUnstoredText = ({ body, storedBody, savedBody }: SyncState) =>
  body !== (storedBody ?? savedBody);

/** The text of a document. Its component belongs to this one document, with its id as `key`. */
export function useDocumentSync(document: RuntimeDocument) {
  const [sync] = useState(() => openDocumentSync(document));
  useEffect(() => sync.follow(), [sync]);
  useEffect(() => sync.take(document), [sync, document]);
  const state = sync.use();
  return { ...sync, ...state, canSave: canSave(state) };
}

import { useEffect, useState } from "react";
import {
  deleteRuntimeDocument,
  fetchRuntimeDocumentBySlug,
  type RuntimeDocument,
  updateRuntimeDocument,
} from "@/renderer/client/documents/documents";
import { isRetryableDesktopFetchError, refusalOf } from "@/renderer/client/errors";
import { DesktopHttpError } from "@/renderer/client/http";
import { carryOut } from "@/renderer/client/orders";
import { reloadInTime } from "@/renderer/client/patience";
import { inMemberScope, memberSignal } from "@/renderer/client/session/memberScope";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { fingerprintOf } from "@/renderer/kit/fingerprint";
import { inOrder } from "@/renderer/kit/queue";
import { toast } from "@/renderer/kit/toast";
import { afterWord } from "@/renderer/kit/wordComposition";
import { openOfflineDrafts } from "./documentDrafts";
import { canSave, type OpenedDocument, openDocumentText } from "./documentText";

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

/** Keeps the text of a document in step with the service. */
export function createDocumentSync(opened: OpenedDocument) {
  const { id, slug, title } = opened;
  const member = memberSignal();
  const text = openDocumentText(opened);
  /** The screen that shows the text; null once it has gone. */
  let screen: object | null = null;
  /** The service does not take the text that waits; its writer is to see why. */
  let isRefused = false;

  async function load() {
    member.throwIfAborted();
    const { document } = await fetchRuntimeDocumentBySlug(slug);
    return document;
  }

  async function send(body: string, expectedUpdatedAt?: string) {
    member.throwIfAborted();
    text.change({ sent: [...new Set([...text.get().sent, fingerprintOf(body)])] });
    const { document } = await updateRuntimeDocument(id, { body, expectedUpdatedAt });
    text.goOnFrom({ body, updatedAt: document.updatedAt });
  }

  /**
   * Sends the text that waits, unless somebody else has changed the one that it is made from; then the
   * user decides. An own save whose answer was lost is no conflict, nor are another name or place.
   */
  async function sendWaiting(): Promise<void> {
    const { storedBody, baseUpdatedAt } = text.get();
    if (storedBody === null) return;
    try {
      await send(storedBody, baseUpdatedAt);
    } catch (error) {
      if (!isConflict(error)) throw error;
      const currentUpdatedAt = parseConflictCurrentUpdatedAt(error, baseUpdatedAt);
      // While it can't be read, nobody knows whose change it is.
      const { body, updatedAt } = await load();
      const now = { body, updatedAt: updatedAt || currentUpdatedAt };
      if (!text.isOwn(now) || now.updatedAt === baseUpdatedAt) {
        return text.change({ conflict: { currentUpdatedAt, body } });
      }
      text.goOnFrom(now);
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
    const { body, storedBody: before } = text.get();
    text.keep(body);
    try {
      await inTurn(() => write(body));
    } catch (error) {
      if (screen === orderedOn && !member.aborted) text.keep(before);
      throw error;
    } finally {
      const isSeen = screen === orderedOn || member.aborted;
      if (!isSeen && text.get().storedBody !== null) tellOfUnsaved(title, text.isKept());
    }
  }

  async function save() {
    try {
      await sendWaiting();
    } catch (error) {
      if (!isRetryableDesktopFetchError(error)) throw error;
      if (text.isKept()) return;
      const { docDetailSaveError } = getDesktopPagesMessages(readStoredLocale());
      throw new Error(docDetailSaveError, { cause: error });
    }
  }

  /** What can't be sent waits for its writer, who is told where they don't see it. */
  async function sendDraft() {
    if (isRefused || text.get().conflict) return;
    try {
      await sendWaiting();
    } catch (error) {
      isRefused = !isRetryableDesktopFetchError(error) && !member.aborted;
      throw error;
    } finally {
      if (!screen && (isRefused || text.get().conflict)) tellOfUnsaved(title, text.isKept());
    }
  }

  /**
   * Has an edit that has just begun go on with what others have written before. It begins at once, also
   * when that takes its time: what has been typed by then is laid on it.
   */
  async function catchUp() {
    const newest = await reloadInTime(load);
    if (newest) afterWord(() => text.takeBelow(newest));
  }

  /** Saves the own text in place of what the user has seen of others, and of nothing newer. */
  function resolveConflictKeepLocal() {
    const { conflict: seen } = text.get();
    return order(async (body) => {
      const newest = await load();
      if (!seen || newest.body === seen.body) return send(body);
      if (text.isOwn(newest)) {
        text.goOnFrom(newest);
        return sendWaiting();
      }
      text.change({ conflict: { currentUpdatedAt: newest.updatedAt, body: newest.body } });
      throw new Error(getDesktopPagesMessages(readStoredLocale()).docDetailChangedAgain);
    });
  }

  async function discardLocal() {
    const newest = await load();
    text.keep(null);
    text.change({ body: text.get().savedBody });
    text.goOnFrom(newest);
  }

  /** Saves what `revise` makes of the newest text. An own text that waits here goes first. */
  async function saveRevised(revise: (body: string) => string): Promise<void> {
    if (!text.get().conflict) await sendWaiting();
    text.take(await load());
    // Nobody has ordered to save what is typed meanwhile, and a conflict is the user's to decide.
    if (canSave(text.get())) return;
    const { body: before, baseUpdatedAt } = text.get();
    const body = revise(before);
    if (body === before) return;
    text.change({ body });
    try {
      await carryOut(
        () => send(body, baseUpdatedAt),
        async () => {
          text.take(await load());
          if (text.get().savedBody !== body) throw new Error("It has not been saved yet");
        },
      );
    } catch (error) {
      if (text.get().body === body) text.change({ body: before });
      if (!isConflict(error)) throw error;
      text.take(await load());
      if (text.get().baseUpdatedAt === baseUpdatedAt) throw error;
      return saveRevised(revise);
    }
  }

  async function remove() {
    member.throwIfAborted();
    await deleteRuntimeDocument(id);
    text.keep(null);
  }

  /** Stands on a screen, until the user has left it, and with it what is not saved. */
  function follow() {
    const own = {};
    screen = own;
    isRefused = false;
    text.change({ conflict: null });
    // A failure leaves the text where it is.
    inTurn(sendDraft).catch(() => {});
    const leave = text.follow();
    return () => {
      if (screen === own) screen = null;
      leave();
    };
  }

  const { get, use, take, cancel } = text;
  return {
    get,
    use,
    take,
    cancel,
    setBody: (body: string) => text.change({ body }),
    catchUp: () => inTurn(catchUp),
    /** Without a connection the text waits on this computer until there is one. */
    save: () => order(save),
    resolveConflictKeepLocal,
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
    .map(({ documentId: id, slug, title, baseBody: body, baseUpdatedAt: updatedAt }) =>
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

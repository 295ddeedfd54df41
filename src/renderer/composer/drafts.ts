import type { ChatAttachment } from "@/renderer/client/chats/chatAttachments";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import type { Store } from "@/renderer/kit/store";
import { afterWord } from "./wordComposition";

/** What is meant for the next message of a chat. */
export interface Draft {
  text: string;
  files: readonly ChatAttachment[];
  /** Files that are on their way to the service. */
  uploads: readonly string[];
  /** Why the last file could not be added. */
  fileError: string | null;
}

const emptyDraft: Draft = { text: "", files: [], uploads: [], fileError: null };

type Drafts = Readonly<Record<string, Draft>>;

/** What is written but not sent in each chat, for as long as the window lives. */
const drafts = createOwnedStore<Drafts>(() => ({}));

/** A chat that the service knows has its own draft, a new one that of its pane. */
export function desktopComposerDraftKey(paneId: string, sessionId: string | null) {
  return sessionId ? `session:${sessionId}` : `pane:${paneId}:draft`;
}

export const readDesktopComposerDraft = (key: string) => drafts.get()[key] ?? emptyDraft;

export const useDesktopComposerDraft = <Selected>(
  key: string,
  select: (draft: Draft) => Selected,
) => drafts.use((all) => select(all[key] ?? emptyDraft));

function change(store: Store<Drafts>, key: string, news: (draft: Draft) => Partial<Draft>) {
  store.set((all) => {
    const before = all[key] ?? emptyDraft;
    return { ...all, [key]: { ...before, ...news(before) } };
  });
}

export const changeDesktopComposerDraft = (key: string, news: (draft: Draft) => Partial<Draft>) =>
  change(drafts, key, news);

export const writeDesktopComposerDraft = (key: string, text: string) =>
  change(drafts, key, () => ({ text }));

export function clearDesktopComposerDraft(key: string) {
  drafts.set(({ [key]: _gone, ...others }) => others);
}

/**
 * Has a draft wait for an upload. Answers how to change that draft, wherever it moves meanwhile; the
 * change answers false when nobody wants the upload any more.
 */
export function awaitUpload(key: string) {
  const own = drafts.present();
  const upload = crypto.randomUUID();
  const isMeant = ([, { uploads }]: [string, Draft]) => uploads.includes(upload);
  change(own, key, ({ uploads }) => ({ uploads: [...uploads, upload], fileError: null }));

  function changeMeant(news: (draft: Draft) => Partial<Draft>) {
    const [meant] = Object.entries(own.get()).find(isMeant) ?? [];
    if (meant !== undefined) change(own, meant, news);
    return meant !== undefined;
  }
  const end = () =>
    changeMeant(({ uploads }) => ({ uploads: uploads.filter((other) => other !== upload) }));
  return { change: changeMeant, end };
}

function putInFront(store: Store<Drafts>, key: string, draft: Partial<Draft>) {
  const { text = "", files = [], uploads = [], fileError = null } = draft;
  change(store, key, (since) => ({
    text: [text, since.text].filter(Boolean).join("\n"),
    files: [...files, ...since.files],
    uploads: [...uploads, ...since.uploads],
    fileError: fileError ?? since.fileError,
  }));
}

/** For a new chat that has just got its session: what was written meanwhile goes along. */
export function moveDesktopComposerDraft(fromKey: string, toKey: string) {
  const draft = readDesktopComposerDraft(fromKey);
  clearDesktopComposerDraft(fromKey);
  putInFront(drafts, toKey, draft);
}

/**
 * Makes the way back for what cannot be sent: in front of what has been written since, for whoever
 * works here now, even if that is somebody else by then.
 */
export function createDraftReturn() {
  const own = drafts.present();
  return (key: string, draft: Partial<Draft>) => afterWord(() => putInFront(own, key, draft));
}

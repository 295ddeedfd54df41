import {
  changeChat,
  chats,
  type Draft,
  emptyDraft,
  type OwnChat,
  ownChat,
  readChat,
} from "@/renderer/client/chats/chatRecords";
import { afterWord } from "@/renderer/kit/wordComposition";

/** Puts something in front of what is written in a chat, without tearing a word. */
export function putInFront(chat: OwnChat, draft: Partial<Draft>) {
  const { text, files, uploads, fileError } = { ...emptyDraft, ...draft };
  afterWord(() =>
    chat.change((since) => ({
      text: [text, since.text].filter(Boolean).join("\n"),
      files: [...files, ...since.files],
      uploads: [...uploads, ...since.uploads],
      fileError: fileError ?? since.fileError,
    })),
  );
}

export const dropDraft = (chatId: string) => changeChat(chatId, emptyDraft);

/** What was written for one agent is for another one then. */
export function moveDraft(fromChatId: string, toChatId: string) {
  putInFront(ownChat(toChatId), readChat(fromChatId));
  dropDraft(fromChatId);
}

/**
 * Has a draft wait for an upload. Answers how to change that draft, wherever it moves meanwhile; the
 * change answers false when nobody wants the upload any more.
 */
export function awaitUpload(chatId: string) {
  const own = chats.present();
  const upload = crypto.randomUUID();
  changeChat(chatId, ({ uploads }) => ({ uploads: [...uploads, upload], fileError: null }));

  function change(news: (draft: Draft) => Partial<Draft>) {
    const meant = Object.entries(own.get()).find(([, draft]) => draft.uploads.includes(upload));
    if (meant) ownChat(meant[0], own).change(news);
    return meant !== undefined;
  }
  const end = () =>
    change(({ uploads }) => ({ uploads: uploads.filter((other) => other !== upload) }));
  return { change, end };
}

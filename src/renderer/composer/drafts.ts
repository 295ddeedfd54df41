import {
  changeChat,
  chats,
  type Draft,
  emptyDraft,
  type OwnChat,
  ownChat,
  readChat,
  type Upload,
} from "@/renderer/client/chats/chatRecords";
import { afterWord } from "@/renderer/kit/wordComposition";

/** Puts something in front of what is written in a chat, without tearing a word. */
export function putInFront(chat: OwnChat, draft: Partial<Draft>) {
  const { text, files, uploads, fileError } = { ...emptyDraft, ...draft };
  // At once: an upload ends when it stands in no draft.
  chat.change((since) => ({
    files: [...files, ...since.files],
    uploads: [...uploads, ...since.uploads],
    fileError: fileError ?? since.fileError,
  }));
  afterWord(() =>
    chat.change((since) => ({ text: [text, since.text].filter(Boolean).join("\n") })),
  );
}

export const dropDraft = (chatId: string) => changeChat(chatId, emptyDraft);

/** What was written for one agent is for another one then. */
export function moveDraft(fromChatId: string, toChatId: string) {
  putInFront(ownChat(toChatId), readChat(fromChatId));
  dropDraft(fromChatId);
}

/**
 * Has a draft wait for a file, wherever it moves meanwhile. `wanted` ends once the file stands in none any
 * more, whether it has arrived, was taken out, or the whole draft is gone.
 */
export function awaitUpload(chatId: string, file: File) {
  const own = chats.present();
  const id = crypto.randomUUID();
  const url = URL.createObjectURL(file);
  const upload: Upload = { id, fileName: file.name, mimeType: file.type, url, percent: 0 };
  changeChat(chatId, ({ uploads }) => ({ uploads: [...uploads, upload] }));

  const isOther = (other: Upload) => other.id !== id;
  const findId = () =>
    Object.entries(own.get()).find(([, { uploads }]) => !uploads.every(isOther))?.[0];
  const over = new AbortController();
  const unsubscribe = own.subscribe(() => {
    if (findId()) return;
    unsubscribe();
    URL.revokeObjectURL(url);
    over.abort();
  });

  function change(news: (draft: Draft) => Partial<Draft>) {
    const meantId = findId();
    if (meantId) ownChat(meantId, own).change(news);
  }
  return {
    id,
    wanted: over.signal,
    tellSent(share: number) {
      const percent = Math.min(Math.floor(100 * share), 99);
      change(({ uploads }) => ({
        uploads: uploads.map((other) => (isOther(other) ? other : { ...other, percent })),
      }));
    },
    /** Takes the file out, with what its end has changed besides. */
    end: (news: (draft: Draft) => Partial<Draft>) =>
      change((draft) => ({ ...news(draft), uploads: draft.uploads.filter(isOther) })),
  };
}

export type AwaitedUpload = ReturnType<typeof awaitUpload>;

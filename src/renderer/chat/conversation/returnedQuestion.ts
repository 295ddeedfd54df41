import {
  type Chat,
  changeChat,
  chats,
  type OwnChat,
  type SentQuestion,
} from "@/renderer/client/chats/chatRecords";
import { putInFront } from "@/renderer/composer/drafts";
import { afterWord } from "@/renderer/composer/wordComposition";

/**
 * Puts a question that was not answered back into the composer. The service may have it all the
 * same, when only its answer was lost: that shows later, and it must not be asked a second time.
 */
export function giveBack(chat: OwnChat, question: SentQuestion) {
  chat.change({ isBeginning: false, doubtful: question });
  putInFront(chat, { text: question.text, files: question.attachments });
}

function draftWithout({ text, attachments }: SentQuestion, draft: Chat): Partial<Chat> {
  if (!draft.text.startsWith(text)) return {};
  return {
    text: draft.text.slice(text.length).trimStart(),
    files: draft.files.filter((file) => !attachments.includes(file)),
  };
}

/** Takes out of the composers what the service has after all; answers whether there was any. */
export function settleQuestions(isStored: (question: SentQuestion, chatId: string) => boolean) {
  let isSettled = false;
  for (const [chatId, { doubtful }] of Object.entries(chats.get())) {
    if (!doubtful || !isStored(doubtful, chatId)) continue;
    changeChat(chatId, { doubtful: null });
    afterWord(() => changeChat(chatId, (draft) => draftWithout(doubtful, draft)));
    isSettled = true;
  }
  return isSettled;
}

import {
  type Chat,
  changeChat,
  chats,
  type OwnChat,
  type Question,
  type SentQuestion,
} from "@/renderer/client/chats/chatRecords";
import {
  getChatSession,
  listChatSessions,
  type StoredChatMessage,
} from "@/renderer/client/chats/chatSessions";
import { putInFront } from "@/renderer/composer/drafts";
import { afterWord } from "@/renderer/kit/wordComposition";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { extractMessageText } from "@/renderer/messages/messageText";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";

// A question is `onItsWay` from the press that sends it, until the service has taken it or it is back in the
// composer. One that had left by then is `doubtful`: the service may have it, and only its answer was lost.
// The next look at the chat tells, and takes what has arrived out of the composer, or it would be asked twice.

/** Puts a question that the service has not taken, as far as anybody knows, back into the composer. */
export function giveBack(chat: OwnChat, question: SentQuestion) {
  chat.change(({ doubtful }) => ({
    isBeginning: false,
    // One that was never sent says nothing of the one before.
    doubtful: question.earlier ? question : doubtful,
  }));
  putInFront(chat, { text: question.text, files: question.attachments });
  afterWord(() => endWay(chat, question));
}

/** The question has arrived, or is back in the composer. */
export const endWay = (chat: OwnChat, question: SentQuestion) =>
  chat.change(({ onItsWay }) => ({ onItsWay: onItsWay.filter((other) => other !== question) }));

/** The text of a message that has files alone. */
const ATTACHMENTS_ONLY = "[附件]";

/** The message that a question becomes. */
export const messageOf = ({ id, text, attachments }: SentQuestion): UiMessage => ({
  id,
  role: "user",
  parts: [
    { type: "text", text: text || ATTACHMENTS_ONLY },
    ...attachments.map(({ mimeType, fileName, url }) => ({
      type: "file" as const,
      mediaType: mimeType,
      filename: fileName,
      url,
    })),
  ],
  metadata: { createdAt: new Date().toISOString() },
});

/** Whether its session has the question, which the service may keep under an id of its own. */
export function hasQuestion(
  stored: StoredChatMessage[],
  { id, text, earlier }: Pick<SentQuestion, "id" | "text" | "earlier">,
) {
  if (stored.some((message) => message.id === id)) return true;
  const since = stored.filter((message) => earlier?.has(message.id) === false);
  return mapSessionMessagesToUiMessages(since).some(
    (message) =>
      message.role === "user" && extractMessageText(message) === (text || ATTACHMENTS_ONLY),
  );
}

/**
 * Whether the session has these questions and none since. The last one may never have arrived, and another may
 * have been asked elsewhere in its place.
 */
export function areLatest(questions: UiMessage[], stored: StoredChatMessage[]) {
  const asked = stored.filter(({ role }) => role === "user");
  const last = questions.at(-1);
  if (!last || asked.length > questions.length) return false;
  const question = { id: last.id, text: extractMessageText(last), earlier: new Set<string>() };
  return hasQuestion(asked.slice(-1), question);
}

/** The session that a question has begun, as it is by now, although no answer has named it. */
export async function findBegunSession(question: SentQuestion) {
  const { earlier } = question;
  if (!earlier) return undefined;
  const { sessions } = await listChatSessions();
  for (const { id } of sessions.filter((session) => !earlier.has(session.id))) {
    const session = await getChatSession(id);
    const begin = session.messages.find(({ role }) => role === "user");
    if (begin && hasQuestion([begin], question)) return session;
  }
  return undefined;
}

/** What was written around the question, when it still stands there. Changed, it is another one. */
export function withoutQuestion({ text, attachments }: Question, written: Question): Question {
  const begin = text ? `\n${written.text}\n`.indexOf(`\n${text}\n`) : 0;
  if (begin < 0) return written;
  const before = written.text.slice(0, begin).trimEnd();
  const after = written.text.slice(begin + text.length).trimStart();
  return {
    text: [before, after].filter(Boolean).join("\n"),
    attachments: written.attachments.filter(
      ({ id }) => !attachments.some((file) => file.id === id),
    ),
  };
}

function draftWithout(question: SentQuestion, { text, files }: Chat): Partial<Chat> {
  const left = withoutQuestion(question, { text, attachments: files });
  return { text: left.text, files: left.attachments };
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

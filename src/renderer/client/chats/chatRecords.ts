import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import type { Store } from "@/renderer/kit/store";
import {
  listReader,
  readFields,
  recordOrNull,
  recordReader,
  stringArray,
  strOrNull,
  textOf,
} from "../serviceRecords";
import { createOwnedStore } from "../session/ownedStore";
import { firstChatId } from "./firstChat";
import { chatSettings, storeSettings } from "./storedSettings";

export interface ChatAttachment {
  id: string;
  fileName: string;
  mimeType: string;
  /** Known of files that were uploaded here, as is the id that they had on their way. */
  sizeBytes?: number;
  uploadId?: string;
  url: string;
}

/** A file on its way to the service, which will give it another id and address. */
export interface Upload extends ChatAttachment {
  /** How much has gone out. Below 100: the service alone knows when all is there. */
  percent: number;
}

export interface Question {
  text: string;
  attachments: readonly ChatAttachment[];
}

export interface SentQuestion extends Question {
  id: string;
  /** What was there before it: in a new chat the sessions, else the messages. */
  earlier?: ReadonlySet<string>;
}

/** What is meant for the next message of a chat. */
export interface Draft {
  text: string;
  files: readonly ChatAttachment[];
  /** They go up as long as they stand here, one after another. */
  uploads: readonly Upload[];
  /** Why the last file could not be added. */
  fileError: string | null;
}

/** What this client keeps of a chat, from its first letter on, but for its settings. Panes know it by its id. */
export interface Chat extends Draft {
  /** Null for a new chat, until the service names its session. */
  sessionId: string | null;
  /** Whom the user has chosen for a new chat. */
  chosenAgentId: string | null;
  /** Who answers, with the connections that they bring; null until the service has told. */
  agent: { id: string; kind?: string; connectionIds: readonly string[] } | null;
  /** The user's own choice; null for the connections that the agent brings. */
  connectionIds: readonly string[] | null;
  /** The user's own choice; null for the model that comes first. */
  modelId: string | null;
  /** A new chat has asked its first question, and the service has not named its session yet. */
  isBeginning: boolean;
  /** Questions that the service has not taken yet: the latest may wait until the one before has ended. */
  onItsWay: readonly SentQuestion[];
  /** It came back into the draft, but the service may have it: it must not be asked twice. */
  doubtful: SentQuestion | null;
}

type Chats = Readonly<Record<string, Chat>>;
type Change = Partial<Chat> | ((chat: Chat) => Partial<Chat>);

export const emptyDraft: Draft = { text: "", files: [], uploads: [], fileError: null };

const emptyChat: Chat = {
  ...emptyDraft,
  sessionId: null,
  chosenAgentId: null,
  agent: null,
  connectionIds: null,
  modelId: null,
  isBeginning: false,
  onItsWay: [],
  doubtful: null,
};

const filesOf = listReader({ id: textOf, fileName: textOf, mimeType: textOf, url: textOf });

const draftFields = {
  sessionId: strOrNull,
  chosenAgentId: strOrNull,
  connectionIds: (value: unknown) => (value ? stringArray(value) : null),
  text: textOf,
  files: filesOf,
  cutOff: stringArray,
  doubtful: recordReader({
    id: textOf,
    text: textOf,
    attachments: filesOf,
    earlier: (value: unknown) => new Set(stringArray(value)),
  }),
};

/** Why files that were still on their way will not arrive any more. */
export function sayCutOff(fileNames: string[]) {
  const { attachmentCutOff } = getAgentChatUiMessages(readStoredLocale());
  return fileNames.map((name) => `${name}: ${attachmentCutOff}`).join("\n") || null;
}

/** The start begins with the new chat that the last one began with, else with the one that was left first. */
function draftsFromStored(value: unknown) {
  const all: Record<string, Chat> = {};
  const drafts = Object.entries(recordOrNull(value) ?? {}).map(([chatId, stored]) => ({
    chatId,
    ...readFields(recordOrNull(stored) ?? {}, draftFields),
  }));
  const unbegun = drafts.filter(({ sessionId }) => !sessionId);
  const first = unbegun.find(({ chatId }) => chatId === firstChatId()) ?? unbegun[0];
  for (const { chatId, cutOff, ...draft } of drafts) {
    const id = draft.sessionId ?? (chatId === first?.chatId ? firstChatId() : chatId);
    // An earlier version that was started in between has begun another draft for the same session.
    const { text, files } = all[id] ?? emptyDraft;
    all[id] = {
      ...emptyChat,
      ...draft,
      text: [text, draft.text].filter(Boolean).join("\n"),
      files: [...files, ...draft.files],
      fileError: sayCutOff(cutOff),
    };
  }
  return all;
}

/**
 * What was written comes back for the same agent with the same connections, and with it what the service has
 * not taken yet. Of files that are still on their way only the names are left.
 */
function draftToStore(chat: Chat) {
  const { sessionId, chosenAgentId, connectionIds, uploads, onItsWay, doubtful } = chat;
  const written = [...onItsWay, { text: chat.text, attachments: chat.files }];
  const text = written.flatMap((part) => part.text || []).join("\n");
  const files = written.flatMap(({ attachments }) => attachments);
  const cutOff = uploads.map(({ fileName }) => fileName);
  if (!isWritten({ text, files, uploads })) return undefined;
  const question = [...onItsWay, doubtful].find((sent) => sent?.earlier);
  const asked = question && { ...question, earlier: [...(question.earlier ?? [])] };
  return { sessionId, chosenAgentId, connectionIds, text, files, cutOff, doubtful: asked };
}

export const chats = createOwnedStore<Chats>(() => ({}), {
  key: "zavik.desktop.composerDrafts",
  check: draftsFromStored,
  formOfEach: draftToStore,
});

/** One chat of whoever works here now. It stays theirs for work that ends under somebody else. */
export function ownChat(chatId: string, own: Store<Chats> = chats.present()) {
  return {
    get: () => own.get()[chatId] ?? emptyChat,
    change(news: Change) {
      own.set((all) => {
        const before = all[chatId] ?? emptyChat;
        const after = typeof news === "function" ? news(before) : news;
        return { ...all, [chatId]: { ...before, ...after } };
      });
    },
  };
}

export type OwnChat = ReturnType<typeof ownChat>;

export const readChat = (chatId: string) => ownChat(chatId).get();

export const changeChat = (chatId: string, news: Change) => ownChat(chatId).change(news);

/** For a component: what is changed in one pane shows in every pane with the same chat. */
export const useChat = <Selected>(chatId: string, select: (chat: Chat) => Selected) =>
  chats.use((all) => select(all[chatId] ?? emptyChat));

export const findChat = (sessionId: string) =>
  Object.keys(chats.get()).find((id) => readChat(id).sessionId === sessionId);

/** The chat of a session, whether it has begun here or is opened for the first time. */
export function chatOfSession(sessionId: string) {
  const chatId = findChat(sessionId) ?? sessionId;
  changeChat(chatId, { sessionId });
  return chatId;
}

/** The service has named the session of a new chat. One that was opened by its link is no more. */
export function nameSession(chatId: string, sessionId: string) {
  const openedId = findChat(sessionId) ?? "";
  chats.set(({ [openedId]: _opened, ...others }) => others);
  changeChat(chatId, { sessionId, isBeginning: false });
  const chosen = chatSettings.get().byPane[chatId];
  if (!chosen) return;
  storeSettings("bySession", sessionId, chosen);
  storeSettings("byPane", chatId);
}

export const sessionOf = ({ sessionId }: Chat) => sessionId;

/** A new chat whose pane is closed keeps only what was written. */
export function leaveUnbegun(chatId: string) {
  if (!isUnbegun(readChat(chatId))) return;
  changeChat(chatId, { modelId: null });
  storeSettings("byPane", chatId);
}

export const isUnbegun = ({ sessionId, isBeginning }: Chat) => !sessionId && !isBeginning;

export const isWritten = ({ text, files, uploads }: Omit<Draft, "fileError">) =>
  text !== "" || files.length > 0 || uploads.length > 0;

/**
 * The chat for whoever begins a new one. Of those in which nothing has been asked yet, one with something
 * written in it comes first, and the current one before others that no pane shows. What was left written
 * for another agent than `agentId` waits on.
 */
export function unbegunChat(
  currentId: string | undefined,
  shownIds: string[],
  agentId: string | null = null,
) {
  const left = Object.keys({ ...chatSettings.get().byPane, ...chats.get() }).filter((id) => {
    const chat = readChat(id);
    const isMeant = agentId === null || agentId === chat.chosenAgentId || !isWritten(chat);
    return isUnbegun(chat) && isMeant && !shownIds.includes(id);
  });
  const waiting = currentId && isUnbegun(readChat(currentId)) ? [...left, currentId] : left;
  return waiting.findLast((id) => isWritten(readChat(id))) ?? waiting.at(-1) ?? crypto.randomUUID();
}

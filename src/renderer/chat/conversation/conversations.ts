import { useEffect } from "react";
import { subscribeMemberScope } from "@/renderer/client/session/memberScope";
import { localCliAnswers } from "../localCli/localCliAnswers";
import { cloudAnswers } from "./cloudAnswers";
import { type Conversation, createConversation } from "./conversation";

const answersOf = { cloud: cloudAnswers, localCli: localCliAnswers };
type Kind = keyof typeof answersOf;

const conversations = new Map<string, Conversation>();

subscribeMemberScope(() => {
  for (const conversation of conversations.values()) conversation.end();
  conversations.clear();
});

const keyOf = (chatId: string, kind: Kind) => `${kind} ${chatId}`;

function conversationOf(chatId: string, kind: Kind) {
  const key = keyOf(chatId, kind);
  const known = conversations.get(key);
  if (known) return known;
  const conversation = createConversation(chatId, answersOf[kind], () => {
    if (conversations.get(key) === conversation) conversations.delete(key);
  });
  conversations.set(key, conversation);
  return conversation;
}

/** The conversation of a chat, the same in every pane that shows it. */
export function useConversation(chatId: string, kind: Kind) {
  const conversation = conversationOf(chatId, kind);
  useEffect(() => conversation.enter(), [conversation]);
  return conversation;
}

/** For a pane that is about to close, or to give its place to another. */
export function giveUpChat(chatId: string) {
  for (const kind of ["cloud", "localCli"] as const) {
    conversations.get(keyOf(chatId, kind))?.giveUp();
  }
}

import { useEffect } from "react";
import { inMemberScope } from "@/renderer/client/session/memberScope";
import { localCliAnswers } from "../localCli/localCliAnswers";
import { cloudAnswers } from "./cloudAnswers";
import { type Conversation, createConversation } from "./conversation";

const answersOf = { cloud: cloudAnswers, localCli: localCliAnswers };
type Kind = keyof typeof answersOf;

const conversations = inMemberScope((scope) => {
  const open = new Map<string, Conversation>();
  scope.addEventListener("abort", () => {
    for (const conversation of open.values()) conversation.end();
  });
  return open;
});

const keyOf = (chatId: string, kind: Kind) => `${kind} ${chatId}`;

function conversationOf(chatId: string, kind: Kind) {
  const key = keyOf(chatId, kind);
  const open = conversations();
  const known = open.get(key);
  if (known) return known;
  const conversation = createConversation(chatId, answersOf[kind], () => {
    if (open.get(key) === conversation) open.delete(key);
  });
  open.set(key, conversation);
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
    conversations().get(keyOf(chatId, kind))?.giveUp();
  }
}

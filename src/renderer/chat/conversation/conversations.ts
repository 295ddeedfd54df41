import { useEffect } from "react";
import { useRenewed } from "@/renderer/client/loading";
import { inMemberScope } from "@/renderer/client/session/memberScope";
import { createLastUsed } from "@/renderer/kit/lastUsed";
import { localCliAnswers } from "../localCli/localCliAnswers";
import { cloudAnswers } from "./cloudAnswers";
import { type Conversation, createConversation } from "./conversation";

const carriers = { cloud: cloudAnswers, localCli: localCliAnswers };

/** Those that no pane shows stay as they were left, for whoever comes back to them. */
const conversations = inMemberScope((scope) => {
  const open = createLastUsed<Conversation>(({ isLeft }) => !isLeft());
  scope.addEventListener("abort", () => {
    for (const conversation of open.all()) conversation.rest();
  });
  return open;
});

function conversationOf(chatId: string) {
  const open = conversations();
  const known = open.get(chatId);
  if (known) return known;
  const conversation = createConversation(chatId, carriers);
  open.set(chatId, conversation);
  return conversation;
}

/** The conversation of a chat, the same in every pane that shows it. */
export function useConversation(chatId: string) {
  const conversation = conversationOf(chatId);
  useEffect(() => conversation.enter(), [conversation]);
  useRenewed(conversation.lost);
  return conversation;
}

/** For a pane that is about to close, or to give its place to another. */
export function giveUpChat(chatId: string) {
  conversations().get(chatId)?.giveUp();
}

import { useEffect } from "react";
import { useRenewed } from "@/renderer/client/loading";
import { inMemberScope } from "@/renderer/client/session/memberScope";
import { localCliAnswers } from "../localCli/localCliAnswers";
import { cloudAnswers } from "./cloudAnswers";
import { type Conversation, createConversation } from "./conversation";

const carriers = { cloud: cloudAnswers, localCli: localCliAnswers };

const conversations = inMemberScope((scope) => {
  const open = new Map<string, Conversation>();
  scope.addEventListener("abort", () => {
    for (const conversation of open.values()) conversation.rest();
  });
  return open;
});

/** So many stay as they were left, for whoever comes back to them. */
const KEPT = 20;

function conversationOf(chatId: string) {
  const open = conversations();
  const conversation = open.get(chatId) ?? createConversation(chatId, carriers);
  // The one that was shown last stands last.
  open.delete(chatId);
  open.set(chatId, conversation);
  const left = [...open].filter(([, { isLeft }]) => isLeft());
  for (const [id] of left.slice(0, -KEPT)) open.delete(id);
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

import { normalizeAgentMessage } from "./answers/normalizeAgentMessage";
import type { UiMessage } from "./chatMessage";

/** A message in words, as it was written. */
export function extractMessageText({ parts }: UiMessage) {
  return parts.flatMap((part) => (part.type === "text" ? part.text : [])).join("\n");
}

/** Replaces the first line with which older versions had an agent begin its work for a comment. */
export function rewriteLegacyAgentRunTriggerDisplay(text: string) {
  return text.replace(/^\[[^\]\n]+ · handoff\](?:\n$|(?=\n|$))/, "评论区触发执行");
}

/** A message as the user can read it, without what an agent has written for itself. */
export function readableMessageText(message: UiMessage) {
  if (message.role !== "assistant") {
    return rewriteLegacyAgentRunTriggerDisplay(extractMessageText(message));
  }
  const { blocks } = normalizeAgentMessage(message, false);
  return blocks.flatMap((block) => (block.kind === "text" ? block.text : [])).join("\n");
}

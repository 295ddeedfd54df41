import type { UiMessage } from "./chatMessage";

/** What a message says in words, as it is copied and as a user's message is drawn. */
export function extractMessageText({ parts }: UiMessage) {
  return parts.flatMap((part) => (part.type === "text" ? part.text : [])).join("\n");
}

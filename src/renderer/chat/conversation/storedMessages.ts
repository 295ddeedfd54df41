import { dequal } from "dequal";
import type { StoredChatMessage } from "@/renderer/client/chats/chatSessions";
import {
  countUiToolParts,
  messageHasRunningTool,
  type UiMessage,
} from "@/renderer/messages/chatMessage";
import { mapSessionMessagesToUiMessages } from "@/renderer/messages/sessionHistory";

/** Whether the answer ends where the connection or the turn broke off, or is still being written. */
function isUnfinished(message: UiMessage) {
  const hasOpenText = message.parts.some((part) => "state" in part && part.state === "streaming");
  return (
    message.role === "assistant" &&
    (message.metadata?.streamStatus === "streaming" ||
      hasOpenText ||
      messageHasRunningTool(message))
  );
}

/** What the service has stored of an answer, unless what is shown is ahead of it. */
function storedForm(shown: UiMessage, stored: StoredChatMessage[]) {
  const own = stored.filter(({ id }) => id === shown.id);
  const [message] = mapSessionMessagesToUiMessages(own);
  const isBehind = message && countUiToolParts([message]) < countUiToolParts([shown]);
  return !message || isBehind || dequal(message, shown) ? shown : message;
}

/**
 * The conversation of a pane after a look at the session. From the first message that the service no
 * longer has, what it holds instead takes the place of what is shown; if it holds nothing there,
 * that stays. An answer that broke off here is completed. What was `left` here while nobody followed the
 * session may have been changed or deleted since.
 */
export function followStoredMessages(
  shown: UiMessage[],
  stored: StoredChatMessage[],
  left: UiMessage[] = [],
): UiMessage[] {
  const ids = new Set(stored.map(({ id }) => id));
  const firstUnknown = shown.findIndex(({ id }) => !ids.has(id));
  const known = firstUnknown < 0 ? shown : shown.slice(0, firstUnknown);
  const lastKnownId = known.at(-1)?.id;
  const lastKnown = stored.findIndex(({ id }) => id === lastKnownId);
  const news = mapSessionMessagesToUiMessages(stored.slice(lastKnown + 1));

  const kept = known.map((message) =>
    isUnfinished(message) || left.includes(message) ? storedForm(message, stored) : message,
  );
  const unknown = shown.slice(known.length).filter((message) => !left.includes(message));
  const followed = [...kept, ...(news.length > 0 ? news : unknown)];
  const isUnchanged =
    followed.length === shown.length &&
    followed.every((message, index) => message === shown[index]);
  return isUnchanged ? shown : followed;
}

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
 * The conversation of a pane at rest after a look at the session: what was said elsewhere follows,
 * and an answer that broke off here is completed. Everything else stays as it stands, also what
 * the service does not know of.
 */
export function followStoredMessages(shown: UiMessage[], stored: StoredChatMessage[]): UiMessage[] {
  const ids = new Set(shown.map(({ id }) => id));
  const lastKnown = stored.findLastIndex(({ id }) => ids.has(id));
  const added = mapSessionMessagesToUiMessages(stored.slice(lastKnown + 1));

  const last = shown.at(-1);
  const completed = last && isUnfinished(last) ? storedForm(last, stored) : last;
  if (added.length === 0 && completed === last) return shown;
  return [...shown.slice(0, -1), ...(completed ? [completed] : []), ...added];
}

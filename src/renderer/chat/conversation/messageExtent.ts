import { isIncompleteToolPart, isToolPart, type UiMessage } from "@/renderer/messages/chatMessage";

/** How much a message says, to tell which of two forms of one answer is ahead. */
export const extentOf = ({ parts }: Pick<UiMessage, "parts">) =>
  parts.reduce((extent, part) => {
    if ("text" in part) return extent + part.text.length;
    return extent + (isToolPart(part) && isIncompleteToolPart(part) ? 1 : 2);
  }, 0);

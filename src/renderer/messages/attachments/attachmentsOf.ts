import { resolveDesktopChatAttachmentDisplayUrl } from "@/renderer/client/chats/chatAttachments";
import type { ChatAttachment } from "@/renderer/client/chats/chatRecords";
import { parseDesktopChatAttachmentIdFromFileUrl } from "@/renderer/client/pictures/serviceMedia";
import type { UiMessage } from "@/renderer/messages/chatMessage";

/** The files that were sent with a message. */
export function mapDesktopFilePartsToChatAttachments({ id, parts }: UiMessage): ChatAttachment[] {
  return parts.flatMap((part, index) => {
    if (part.type !== "file" || !part.url?.trim()) return [];
    return {
      id: parseDesktopChatAttachmentIdFromFileUrl(part.url) ?? `${id}-file-${index}`,
      fileName: part.filename?.trim() || "attachment",
      mimeType: part.mediaType?.trim() || "application/octet-stream",
      url: resolveDesktopChatAttachmentDisplayUrl(part.url),
    };
  });
}

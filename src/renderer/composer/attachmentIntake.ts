import { CHAT_ATTACHMENT_MAX_PER_MESSAGE } from "@/renderer/client/chats/chatAttachments";
import {
  CHAT_ATTACHMENT_IMAGE_MIME,
  CHAT_ATTACHMENT_TEXT_TYPES,
  fileExtension,
  IMAGE_EXTENSIONS,
} from "@/renderer/messages/attachments/fileKinds";

const CHAT_ATTACHMENT_TEXT_MIME = Object.values(CHAT_ATTACHMENT_TEXT_TYPES);
const TEXT_EXTENSIONS = Object.keys(CHAT_ATTACHMENT_TEXT_TYPES);

/** What the system's file picker offers. */
export const DESKTOP_CHAT_ATTACHMENT_ACCEPT = [
  ...CHAT_ATTACHMENT_IMAGE_MIME.filter((type) => type !== "image/jpg"),
  ...[...IMAGE_EXTENSIONS, ...TEXT_EXTENSIONS].map((extension) => `.${extension}`),
  ...CHAT_ATTACHMENT_TEXT_MIME,
].join(",");

/** A known ending is enough. */
function isAllowedDesktopChatAttachment({ type, name }: File) {
  return (
    [...CHAT_ATTACHMENT_IMAGE_MIME, ...CHAT_ATTACHMENT_TEXT_MIME].includes(type.toLowerCase()) ||
    [...IMAGE_EXTENSIONS, ...TEXT_EXTENSIONS].includes(fileExtension(name))
  );
}

export function filterAllowedDesktopChatAttachments(files: Iterable<File>) {
  return [...files].filter(isAllowedDesktopChatAttachment);
}

export function remainingChatAttachmentSlots(attached: number) {
  return Math.max(CHAT_ATTACHMENT_MAX_PER_MESSAGE - attached, 0);
}

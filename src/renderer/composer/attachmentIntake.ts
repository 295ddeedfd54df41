import { CHAT_ATTACHMENT_MAX_PER_MESSAGE } from "@/renderer/client/chatAttachments";

export const IMAGE_MIME = ["image/png", "image/jpeg", "image/jpg", "image/webp", "image/gif"];
export const TEXT_MIME = ["text/plain", "text/markdown", "text/csv", "application/json"];
export const IMAGE_EXT = ["png", "jpg", "jpeg", "webp", "gif"];
export const TEXT_EXT = ["txt", "md", "csv", "json"];

/** What the system's file picker offers. */
export const DESKTOP_CHAT_ATTACHMENT_ACCEPT = [
  ...IMAGE_MIME.filter((type) => type !== "image/jpg"),
  ...[...IMAGE_EXT, ...TEXT_EXT].map((extension) => `.${extension}`),
  ...TEXT_MIME,
].join(",");

export function fileExtension(fileName: string) {
  return /\.([^.]+)$/.exec(fileName.trim())?.[1]?.toLowerCase() ?? "";
}

/** Many systems give text files no type, so that a known ending is enough. */
export function isAllowedDesktopChatAttachment({ type, name }: File) {
  return (
    [...IMAGE_MIME, ...TEXT_MIME].includes(type.toLowerCase()) ||
    [...IMAGE_EXT, ...TEXT_EXT].includes(fileExtension(name))
  );
}

export function filterAllowedDesktopChatAttachments(files: Iterable<File>) {
  return [...files].filter(isAllowedDesktopChatAttachment);
}

/** What the clipboard holds of pictures. */
export function imageFilesFromDataTransfer({ items }: DataTransfer) {
  const pictures = [...items].filter(({ type }) => type.startsWith("image/"));
  return filterAllowedDesktopChatAttachments(
    pictures.flatMap((picture) => picture.getAsFile() ?? []),
  );
}

export function remainingChatAttachmentSlots(attached: number) {
  return Math.max(CHAT_ATTACHMENT_MAX_PER_MESSAGE - attached, 0);
}

import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex } from "@noble/hashes/utils.js";
import type { AppLocale } from "@/renderer/i18n/locale";
import { appendChatAttachmentFormFile, uploadErrorMessage } from "./chats/chatAttachments";
import { uploadPicture, uploadPreparedFile } from "./pictures/pictureUpload";
import { web } from "./requests";
import { servicePath } from "./servicePaths";

/** The document or the event whose text a file belongs to. */
export type TextOwner = { documentId: string } | { eventId: string };

export interface TextAttachment {
  url: string;
  fileName: string;
  mimeType: string;
}

interface AttachmentReply {
  attachment: TextAttachment;
}

async function describePicture(picture: File) {
  const bytes = new Uint8Array(await picture.arrayBuffer());
  return { imageId: crypto.randomUUID(), sha256: bytesToHex(sha256(bytes)) };
}

/** Has the service keep a picture; answers its address. A failure has a text for the screen. */
export function uploadTextPicture(owner: TextOwner, file: File, locale: AppLocale) {
  return "documentId" in owner
    ? uploadPicture(
        servicePath`/api/documents/${owner.documentId}/images`,
        file,
        locale,
        describePicture,
      )
    : uploadPicture(servicePath`/api/events/${owner.eventId}/images`, file, locale);
}

async function uploadDocumentAttachment(documentId: string, file: File) {
  const path = servicePath`/api/documents/${documentId}/attachments`;
  const formData = new FormData();
  appendChatAttachmentFormFile(formData, file);
  try {
    return await web.postForm<AttachmentReply>(path, formData);
  } catch (cause) {
    throw new Error(uploadErrorMessage(cause, "附件上传失败"), { cause });
  }
}

/** The same for a file with text, which is linked. */
export async function uploadTextAttachment(owner: TextOwner, file: File, locale: AppLocale) {
  const reply =
    "documentId" in owner
      ? await uploadDocumentAttachment(owner.documentId, file)
      : await uploadPreparedFile<AttachmentReply>(
          servicePath`/api/events/${owner.eventId}/attachments`,
          file,
          locale,
        );
  return reply.attachment;
}

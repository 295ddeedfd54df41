import type { Editor, JSONContent } from "@tiptap/core";
import { useState } from "react";
import {
  CHAT_ATTACHMENT_MAX_PER_MESSAGE,
  uploadErrorMessage,
} from "@/renderer/client/chats/chatAttachments";
import { imageAltFromFileName } from "@/renderer/client/pictures/pictureUpload";
import { memberSignal } from "@/renderer/client/session/memberScope";
import {
  type TextAttachment,
  type TextOwner,
  uploadTextAttachment,
  uploadTextPicture,
} from "@/renderer/client/textFiles";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import type { AppLocale } from "@/renderer/i18n/locale";
import { getPictureUploadMessages } from "@/renderer/kit/images/uploadMessages";
import { alert } from "@/renderer/kit/questions";
import {
  CHAT_ATTACHMENT_IMAGE_MIME,
  CHAT_ATTACHMENT_TEXT_TYPES,
  fileExtension,
} from "@/renderer/messages/attachments/fileKinds";
import { holdPlace, type Range } from "./heldPlace";

const isImageMime = (type: string) => CHAT_ATTACHMENT_IMAGE_MIME.includes(type.toLowerCase());

const pictureOf = (src: string, alt?: string): JSONContent => ({
  type: "image",
  attrs: { src, alt },
});

/** A picture stands in the text, any other file is linked. */
function attachmentContent({ url, fileName, mimeType }: TextAttachment): JSONContent {
  if (isImageMime(mimeType)) {
    return pictureOf(url, imageAltFromFileName(fileName));
  }
  const link = { type: "link", attrs: { href: url } };
  return { type: "paragraph", content: [{ type: "text", text: fileName, marks: [link] }] };
}

/** The file as the service takes texts; null for any other. */
function asText(file: File) {
  const type = CHAT_ATTACHMENT_TEXT_TYPES[fileExtension(file.name)];
  if (Object.values(CHAT_ATTACHMENT_TEXT_TYPES).includes(file.type.toLowerCase())) return file;
  return type ? new File([file], file.name, { type }) : null;
}

/** How a file gets into a text: it is uploaded, and this answers what to insert for it. */
type Upload = (owner: TextOwner, file: File, locale: AppLocale) => Promise<JSONContent>;

/** A failure has a text for the screen. */
export const uploadPictureFile: Upload = async (owner, file, locale) => {
  try {
    return pictureOf(await uploadTextPicture(owner, file, locale));
  } catch (cause) {
    const { uploadFailed } = getPictureUploadMessages(locale);
    throw new Error(uploadErrorMessage(cause, uploadFailed), { cause });
  }
};

export const uploadDroppedFile: Upload = async (owner, file, locale) => {
  if (isImageMime(file.type)) return uploadPictureFile(owner, file, locale);
  const text = asText(file);
  const copy = getDocDetailCopy(locale);
  if (!text) throw new Error(copy.editorAttachmentUnsupported);
  try {
    return attachmentContent(await uploadTextAttachment(owner, text, locale));
  } catch (cause) {
    throw new Error(uploadErrorMessage(cause, copy.editorAttachmentUploadFailed), { cause });
  }
};

export type BodyFiles = ReturnType<typeof useBodyFiles>;

/** Takes files into the text of an editor, one after another. Without an owner it takes none. */
export function useBodyFiles(owner: TextOwner | null, locale: AppLocale) {
  const [running, setRunning] = useState(0);

  async function insert(editor: Editor, files: File[], range: Range, upload: Upload) {
    if (!owner) return;
    const ordered = memberSignal();
    const isLeft = () => ordered.aborted || editor.isDestroyed;
    const place = holdPlace(editor, range);
    setRunning((count) => count + 1);
    for (const file of files.slice(0, CHAT_ATTACHMENT_MAX_PER_MESSAGE)) {
      if (isLeft()) break;
      try {
        const content = await upload(owner, file, locale);
        if (!isLeft()) place.insert(content);
      } catch (error) {
        if (!isLeft()) void alert((error as Error).message);
      }
    }
    place.release();
    setRunning((count) => count - 1);
  }

  return { owner, uploading: running > 0, insert };
}

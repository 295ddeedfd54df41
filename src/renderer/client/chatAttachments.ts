export const CHAT_ATTACHMENT_MAX_PER_MESSAGE = 5;

export interface ChatAttachment {
  id: string;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  url: string;
}

const isFilled = (value: unknown): value is string => typeof value === "string" && !!value.trim();

/** Reads the reply of an upload; null when it names no file. */
export function parseUploadedChatAttachment(reply: unknown): ChatAttachment | null {
  const { attachment } = (reply ?? {}) as { attachment?: Record<string, unknown> | null };
  const { id, url, fileName, mimeType, sizeBytes } = attachment ?? {};
  if (!isFilled(id) || !isFilled(url)) return null;
  return {
    id,
    fileName: isFilled(fileName) ? fileName : "attachment",
    mimeType: isFilled(mimeType) ? mimeType : "application/octet-stream",
    sizeBytes: typeof sizeBytes === "number" ? sizeBytes : 0,
    url,
  };
}

export function appendChatAttachmentFormFile(form: FormData, file: Blob, fileName?: string) {
  const ownName = file instanceof File && file.name.trim() ? file.name : "attachment";
  form.append("file", file, fileName || ownName);
}

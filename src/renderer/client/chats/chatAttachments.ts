import { zavikConfig } from "@/bridge/serviceAddresses";
import { formatApiError, refusalReason } from "../errors";
import type { Sending } from "../hostStream";
import { DesktopHttpError } from "../http";
import { toAuthenticatedChatAttachmentUrl } from "../pictures/serviceMedia";
import { servicePictures } from "../pictures/servicePictures";
import { api, fetchWebAuthBinary, web } from "../requests";
import { failAs, RuntimeError } from "../runtimeErrors";
import { servicePath } from "../servicePaths";
import { filledText, recordOrNull } from "../serviceRecords";
import type { ChatAttachment } from "./chatRecords";

export const CHAT_ATTACHMENT_MAX_PER_MESSAGE = 5;

/** Reads the reply of an upload; null when it names no file. */
export function parseUploadedChatAttachment(reply: unknown): ChatAttachment | null {
  const file = recordOrNull(recordOrNull(reply)?.attachment) ?? {};
  const id = filledText(file.id);
  const url = filledText(file.url);
  if (!id || !url) return null;
  return {
    id,
    fileName: filledText(file.fileName) ?? "attachment",
    mimeType: filledText(file.mimeType) ?? "application/octet-stream",
    sizeBytes: typeof file.sizeBytes === "number" ? file.sizeBytes : 0,
    url,
  };
}

/** Ten times what the service takes. The page would not survive reading a much larger one. */
const MAX_UPLOAD_BYTES = 50 * 1024 * 1024;

/** Refuses what the service would refuse, too, with its words. */
export function appendChatAttachmentFormFile(form: FormData, file: Blob, fileName?: string) {
  if (file.size > MAX_UPLOAD_BYTES) throw new DesktopHttpError(413, '{"error":"文件过大"}');
  const ownName = file instanceof File && file.name.trim() ? file.name : "attachment";
  form.append("file", file, fileName || ownName);
}

/** An attachment's whole address. A path that the service gives is one of the web application. */
export function resolveDesktopChatAttachmentDisplayUrl(address: string) {
  const written = address.trim();
  const isWhole = !written || /^(data:|blob:|https?:\/\/)/i.test(written);
  return (
    toAuthenticatedChatAttachmentUrl(written) ??
    (isWhole ? written : `${zavikConfig.webBaseUrl}/${written.replace(/^\//, "")}`)
  );
}

/** `sessionId` names the chat that the file is for; a new one has none yet. */
function uploadForm(file: File, sessionId: string | null) {
  const form = new FormData();
  appendChatAttachmentFormFile(form, file);
  if (sessionId) form.append("sessionId", sessionId);
  return form;
}

export async function uploadDesktopChatAttachment(
  file: File,
  sessionId: string | null,
  sending?: Sending,
) {
  const form = uploadForm(file, sessionId);
  const reply = await web.postForm<{ error?: unknown }>("/api/chat/attachments", form, sending);
  const attachment = parseUploadedChatAttachment(reply);
  if (!attachment) throw new Error(filledText(reply?.error) ?? "附件上传失败");
  const url = resolveDesktopChatAttachmentDisplayUrl(attachment.url);
  await servicePictures.keepSent(url, file);
  return { ...attachment, url };
}

class RuntimeChatAttachmentError extends RuntimeError {
  override readonly name = "RuntimeChatAttachmentError";

  constructor(status: number) {
    super("chat attachment", status);
  }
}

/** The same through the runtime API. */
export async function uploadRuntimeChatAttachment(file: File, sessionId: string | null) {
  const upload = api.postForm("/v1/media/chat-attachments", uploadForm(file, sessionId));
  return parseUploadedChatAttachment(await failAs(RuntimeChatAttachmentError, upload));
}

/** A file of a chat, or the bytes of it that `range` names, such as "bytes=0-1023". */
export function fetchRuntimeChatAttachment(id: string, range?: string) {
  const path = servicePath`/v1/media/chat-attachments/${id}/file`;
  const file = fetchWebAuthBinary(zavikConfig.apiBaseUrl + path, range);
  return failAs(RuntimeChatAttachmentError, file);
}

/** Why an upload has failed, in the service's own words where it has some. */
export function uploadErrorMessage(error: unknown, fallback: string) {
  if (error instanceof DesktopHttpError) return refusalReason(error) || fallback;
  return error instanceof Error && error.message.trim() ? formatApiError(error) : fallback;
}

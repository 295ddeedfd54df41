import {
  uploadDesktopChatAttachment,
  uploadErrorMessage,
} from "@/renderer/client/chats/chatAttachments";
import { type ChatAttachment, changeChat, readChat } from "@/renderer/client/chats/chatRecords";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { inOrder } from "@/renderer/kit/queue";
import { remainingChatAttachmentSlots } from "./attachmentIntake";
import { type AwaitedUpload, awaitUpload } from "./drafts";

/** Uploads files for the next message, as many as there is still room for, one after another. */
export async function attachFiles(chatId: string, files: File[]) {
  const text = getAgentChatUiMessages(readStoredLocale());
  const person = memberSignal();
  const { files: attached, uploads } = readChat(chatId);
  const chosen = files.slice(0, remainingChatAttachmentSlots(attached.length + uploads.length));
  changeChat(chatId, { fileError: chosen.length < files.length ? text.attachmentTooMany : null });

  async function send(file: File, { id: uploadId, wanted, tellSent, end }: AwaitedUpload) {
    const sending = { signal: AbortSignal.any([wanted, person]), onSent: tellSent };
    try {
      sending.signal.throwIfAborted();
      const { sessionId } = readChat(chatId);
      const added = await uploadDesktopChatAttachment(file, sessionId, sending);
      end((draft) => ({ files: [...draft.files, { ...added, uploadId }] }));
    } catch (error) {
      const reason = person.aborted
        ? text.attachmentCutOff
        : uploadErrorMessage(error, text.attachmentUploadFailed);
      const complaint = `${file.name}: ${reason}`;
      end(({ fileError }) => ({ fileError: [fileError, complaint].filter(Boolean).join("\n") }));
    }
  }
  await Promise.all(
    chosen.map((file) => {
      const upload = awaitUpload(chatId, file);
      return inOrder(`files:${chatId}`, () => send(file, upload));
    }),
  );
}

/** Takes a file out of the draft, which ends its upload. */
export function removeFile(chatId: string, id: string) {
  const isOther = (file: ChatAttachment) => file.id !== id;
  changeChat(chatId, ({ files, uploads }) => ({
    files: files.filter(isOther),
    uploads: uploads.filter(isOther),
  }));
}

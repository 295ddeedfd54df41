import {
  uploadDesktopChatAttachment,
  uploadErrorMessage,
} from "@/renderer/client/chats/chatAttachments";
import {
  type ChatAttachment,
  changeChat,
  readChat,
  sayCutOff,
} from "@/renderer/client/chats/chatRecords";
import { hasNotLeft } from "@/renderer/client/errors";
import type { Sending } from "@/renderer/client/hostStream";
import { insist } from "@/renderer/client/patience";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { inOrder } from "@/renderer/kit/queue";
import { remainingChatAttachmentSlots } from "./attachmentIntake";
import { type AwaitedUpload, awaitUpload } from "./drafts";

const copy = () => getAgentChatUiMessages(readStoredLocale());

const reasonOf = (error: unknown) => uploadErrorMessage(error, copy().attachmentUploadFailed);

/** A gateway that cuts a file off each time will go on doing so. Tries that find no way to it don't count. */
const MOST_TRIES = 3;

/** Begins anew where the connection was lost, as by a closed lid. */
function upload(chatId: string, file: File, sending: Sending) {
  let tries = 0;
  return insist(async () => {
    sending.signal?.throwIfAborted();
    try {
      return await uploadDesktopChatAttachment(file, readChat(chatId).sessionId, sending);
    } catch (error) {
      if (!hasNotLeft(error)) tries += 1;
      throw tries < MOST_TRIES ? error : new Error(reasonOf(error));
    }
  });
}

/** Uploads files for the next message, as many as there is still room for, one after another. */
export async function attachFiles(chatId: string, files: File[]) {
  const person = memberSignal();
  const { files: attached, uploads } = readChat(chatId);
  const chosen = files.slice(0, remainingChatAttachmentSlots(attached.length + uploads.length));
  changeChat(chatId, { fileError: chosen.length < files.length ? copy().attachmentTooMany : null });

  async function send(file: File, { id: uploadId, wanted, tellSent, end }: AwaitedUpload) {
    try {
      const signal = AbortSignal.any([wanted, person]);
      const added = await upload(chatId, file, { signal, onSent: tellSent });
      end((draft) => ({ files: [...draft.files, { ...added, uploadId }] }));
    } catch (error) {
      const complaint = person.aborted
        ? sayCutOff([file.name])
        : `${file.name}: ${reasonOf(error)}`;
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
    fileError: null,
  }));
}

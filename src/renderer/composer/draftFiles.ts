import {
  uploadDesktopChatAttachment,
  uploadErrorMessage,
} from "@/renderer/client/chats/chatAttachments";
import { changeChat, readChat } from "@/renderer/client/chats/chatRecords";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { inOrder } from "@/renderer/kit/queue";
import { remainingChatAttachmentSlots } from "./attachmentIntake";
import { awaitUpload } from "./drafts";

/**
 * Uploads files for the next message, as many as there is still room for, one after another. What is
 * added meanwhile comes after them.
 */
export function attachFiles(chatId: string, files: File[]) {
  const text = getAgentChatUiMessages(readStoredLocale());
  const person = memberSignal();
  const draft = awaitUpload(chatId);
  const complain = (complaint: string) =>
    draft.change(({ fileError }) => ({
      fileError: [fileError, complaint].filter(Boolean).join("\n"),
    }));

  return inOrder(`files:${chatId}`, async () => {
    const { sessionId, files: attached } = readChat(chatId);
    const chosen = files.slice(0, remainingChatAttachmentSlots(attached.length));
    if (chosen.length < files.length) complain(text.attachmentTooMany);
    let isWanted = true;
    for (const [index, file] of chosen.entries()) {
      if (!isWanted) break;
      try {
        person.throwIfAborted();
        const added = await uploadDesktopChatAttachment(file, sessionId);
        isWanted = draft.change((before) => ({ files: [...before.files, added] }));
      } catch (error) {
        if (person.aborted) {
          complain(text.attachmentsCutOff(chosen.slice(index).map(({ name }) => name)));
          break;
        }
        const reason = uploadErrorMessage(error, text.attachmentUploadFailed);
        isWanted = complain(`${file.name}: ${reason}`);
      }
    }
    draft.end();
  });
}

export function removeFile(chatId: string, id: string) {
  changeChat(chatId, ({ files }) => ({ files: files.filter((file) => file.id !== id) }));
}

import {
  uploadDesktopChatAttachment,
  uploadErrorMessage,
} from "@/renderer/client/chats/chatAttachments";
import { callService } from "@/renderer/client/session/calls";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { remainingChatAttachmentSlots } from "./attachmentIntake";
import { awaitUpload, changeDesktopComposerDraft, readDesktopComposerDraft } from "./drafts";

/** Uploads files for the next message, as many as there is still room for, one after another. */
export async function attachFiles(draftKey: string, files: File[], sessionId: string | null) {
  const text = getAgentChatUiMessages(readStoredLocale());
  const room = remainingChatAttachmentSlots(readDesktopComposerDraft(draftKey).files.length);
  if (room === 0) {
    changeDesktopComposerDraft(draftKey, () => ({ fileError: text.attachmentTooMany }));
    return;
  }
  const draft = awaitUpload(draftKey);
  const person = memberSignal();
  let isWanted = true;
  for (const file of files.slice(0, room)) {
    if (!isWanted || person.aborted) break;
    try {
      const added = await callService((auth) =>
        uploadDesktopChatAttachment({ file, sessionId, ...auth }),
      );
      isWanted = draft.change((before) => ({ files: [...before.files, added] }));
    } catch (error) {
      if (person.aborted) break;
      const fileError = uploadErrorMessage(error, text.attachmentUploadFailed);
      isWanted = draft.change(() => ({ fileError }));
    }
  }
  draft.end();
}

export function removeFile(draftKey: string, id: string) {
  changeDesktopComposerDraft(draftKey, ({ files }) => ({
    files: files.filter((file) => file.id !== id),
  }));
}

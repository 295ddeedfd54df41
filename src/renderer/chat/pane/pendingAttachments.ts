import {
  type ChatAttachment,
  uploadDesktopChatAttachment,
  uploadErrorMessage,
} from "@/renderer/client/chats/chatAttachments";
import { callService } from "@/renderer/client/session/calls";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { remainingChatAttachmentSlots } from "@/renderer/composer/attachmentIntake";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { createStore } from "@/renderer/kit/store";

interface PendingAttachments {
  files: ChatAttachment[];
  uploading: boolean;
  error: string | null;
}

const nothing: PendingAttachments = { files: [], uploading: false, error: null };

/** The files that go with the next message of a pane. */
export function createPendingAttachments() {
  const store = createStore(nothing);
  const change = (news: Partial<PendingAttachments>) =>
    store.set((before) => ({ ...before, ...news }));

  /** Ends with the chat that the files were meant for. */
  let wanted = new AbortController();

  async function upload(file: File, sessionId: string | null, signal: AbortSignal) {
    const { attachmentUploadFailed } = getAgentChatUiMessages(readStoredLocale());
    try {
      const added = await callService((credentials) =>
        uploadDesktopChatAttachment({ file, sessionId, ...credentials }),
      );
      if (!signal.aborted) store.set((now) => ({ ...now, files: [...now.files, added] }));
    } catch (error) {
      if (!signal.aborted) change({ error: uploadErrorMessage(error, attachmentUploadFailed) });
    }
  }

  return {
    store,
    /** Uploads as many as there is still room for, one after another. */
    async add(files: File[], sessionId: string | null) {
      const room = remainingChatAttachmentSlots(store.get().files.length);
      if (room === 0) {
        return change({ error: getAgentChatUiMessages(readStoredLocale()).attachmentTooMany });
      }
      const signal = AbortSignal.any([wanted.signal, memberSignal()]);
      change({ uploading: true, error: null });
      for (const file of files.slice(0, room)) {
        if (!signal.aborted) await upload(file, sessionId, signal);
      }
      if (!signal.aborted) change({ uploading: false });
    },
    remove(ids: string[]) {
      store.set((now) => ({ ...now, files: now.files.filter(({ id }) => !ids.includes(id)) }));
    },
    clear() {
      wanted.abort();
      wanted = new AbortController();
      store.set(nothing);
    },
    clearError: () => change({ error: null }),
  };
}

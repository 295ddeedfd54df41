import { useChat } from "@/renderer/client/chats/chatRecords";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { Spinner } from "@/renderer/kit/Status";
import { AttachmentChip } from "@/renderer/messages/attachments/AttachmentChip";
import { removeFile } from "./draftFiles";

/** The files that will go with the next message. */
export function DesktopComposerPendingAttachments({ chatId }: { chatId: string }) {
  const files = useChat(chatId, (chat) => chat.files);
  const isUploading = useChat(chatId, ({ uploads }) => uploads.length > 0);
  const text = getAgentChatUiMessages(useLocale().locale);
  if (files.length === 0 && !isUploading) return null;
  return (
    <MarkdownImageLightboxProvider sourceKey={files.map(({ id }) => id).join("|")}>
      <div className="flex flex-wrap items-center gap-1.5 px-3 pt-3">
        {files.map((file) => (
          <AttachmentChip
            key={file.id}
            attachment={file}
            onRemove={(id) => removeFile(chatId, id)}
          />
        ))}
        {isUploading && (
          <span
            role="status"
            aria-label={text.attachmentButtonTitle}
            className="grid size-8 place-items-center"
          >
            <Spinner />
          </span>
        )}
      </div>
    </MarkdownImageLightboxProvider>
  );
}

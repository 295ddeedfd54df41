import { type ChatAttachment, type Upload, useChat } from "@/renderer/client/chats/chatRecords";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { Spinner } from "@/renderer/kit/Status";
import { AttachmentChip } from "@/renderer/messages/attachments/AttachmentChip";
import { removeFile } from "./draftFiles";

/** The same before and after the service has the file. */
const keyOf = ({ uploadId, id }: ChatAttachment) => uploadId ?? id;

/** The files that will go with the next message. */
export function DesktopComposerPendingAttachments({ chatId }: { chatId: string }) {
  const files = useChat(chatId, (chat) => chat.files);
  const uploads = useChat(chatId, (chat) => chat.uploads);
  const text = getAgentChatUiMessages(useLocale().locale);
  const all: (ChatAttachment & Partial<Upload>)[] = [...files, ...uploads];
  if (all.length === 0) return null;
  return (
    <MarkdownImageLightboxProvider sourceKey={all.map(keyOf).join("|")}>
      <div className="flex flex-wrap items-center gap-1.5 px-3 pt-3">
        {all.map((file) => (
          <AttachmentChip
            key={keyOf(file)}
            attachment={file}
            percent={file.percent}
            onRemove={(id) => removeFile(chatId, id)}
          />
        ))}
        {uploads.length > 0 && (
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

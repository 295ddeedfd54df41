import type { ChatAttachment } from "@/renderer/client/chats/chatAttachments";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { Spinner } from "@/renderer/kit/Status";
import { AttachmentChip } from "@/renderer/messages/attachments/AttachmentChip";

interface DesktopComposerPendingAttachmentsProps {
  pendingAttachments: readonly ChatAttachment[];
  attachmentUploading: boolean;
  onRemoveAttachment(id: string): void;
}

/** The files that will go with the next message. */
export function DesktopComposerPendingAttachments({
  pendingAttachments,
  attachmentUploading,
  onRemoveAttachment,
}: DesktopComposerPendingAttachmentsProps) {
  const text = getAgentChatUiMessages(useLocale().locale);
  if (pendingAttachments.length === 0 && !attachmentUploading) return null;
  return (
    <MarkdownImageLightboxProvider sourceKey={pendingAttachments.map(({ id }) => id).join("|")}>
      <div className="flex flex-wrap items-center gap-1.5 px-3 pt-3">
        {pendingAttachments.map((attachment) => (
          <AttachmentChip
            key={attachment.id}
            attachment={attachment}
            onRemove={onRemoveAttachment}
          />
        ))}
        {attachmentUploading && (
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

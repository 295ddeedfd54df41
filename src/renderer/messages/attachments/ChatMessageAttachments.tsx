import type { ChatAttachment } from "@/renderer/client/chats/chatRecords";
import { cn } from "@/renderer/kit/classes";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { AttachmentChip } from "./AttachmentChip";

interface ChatMessageAttachmentsProps {
  attachments: ChatAttachment[];
  className?: string;
}

/** The files that were sent with a message; from one picture the arrows lead to the others. */
export function ChatMessageAttachments({ attachments, className }: ChatMessageAttachmentsProps) {
  if (attachments.length === 0) return null;
  return (
    <MarkdownImageLightboxProvider sourceKey={attachments.map(({ id }) => id).join("|")}>
      <div className={cn("flex max-w-full flex-wrap gap-1.5", className)}>
        {attachments.map((attachment) => (
          <AttachmentChip key={attachment.id} attachment={attachment} />
        ))}
      </div>
    </MarkdownImageLightboxProvider>
  );
}

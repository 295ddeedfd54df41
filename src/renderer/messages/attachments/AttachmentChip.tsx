import { X } from "lucide-react";
import type { ChatAttachment } from "@/renderer/client/chats/chatRecords";
import { formatApiError } from "@/renderer/client/errors";
import { toAuthenticatedChatAttachmentUrl } from "@/renderer/client/pictures/serviceMedia";
import { fetchWebAuthBinary } from "@/renderer/client/requests";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { triggerBlobDownload } from "@/renderer/kit/download";
import { MarkdownImageLightboxTrigger } from "@/renderer/kit/images/MarkdownImage";
import { Spinner } from "@/renderer/kit/Status";
import { toast } from "@/renderer/kit/toast";
import { ChatAttachmentFileIcon } from "./ChatAttachmentFileIcon";
import { resolveChatAttachmentFileKind } from "./fileKinds";

const labelClasses = "flex h-full min-w-0 items-center gap-1.5 rounded-lg px-2.5";
const pressedLabelClasses = `${labelClasses} hover:bg-foreground/4`;

/** The user's browser does not know the client's sign-in, so the client fetches the file itself. */
async function saveServiceFile(url: string, fileName: string) {
  try {
    const { bytes, contentType } = await fetchWebAuthBinary(url);
    triggerBlobDownload(new Blob([bytes], { type: contentType ?? "" }), fileName);
  } catch (error) {
    toast.error(formatApiError(error));
  }
}

interface LabelProps {
  attachment: ChatAttachment;
}

function Label({ attachment }: LabelProps) {
  return (
    <>
      <ChatAttachmentFileIcon attachment={attachment} />
      <span className="truncate">{attachment.fileName}</span>
    </>
  );
}

function PictureLabel({ attachment }: LabelProps) {
  const { fileName, url } = attachment;
  const text = getAgentChatUiMessages(useLocale().locale);
  return (
    <MarkdownImageLightboxTrigger
      src={url}
      alt={fileName}
      aria-label={text.attachmentPreviewAria(fileName)}
      className={pressedLabelClasses}
    >
      <Label attachment={attachment} />
    </MarkdownImageLightboxTrigger>
  );
}

function FileLabel({ attachment }: LabelProps) {
  const { fileName, mimeType, url } = attachment;
  const text = getDesktopAgentMessages(useLocale().locale);
  const saving = useAction();
  const serviceUrl = toAuthenticatedChatAttachmentUrl(url);
  const name = `${text.cardOpenAttachment} ${fileName}`;
  const label = (
    <>
      <Label attachment={attachment} />
      <span className="shrink-9999 truncate text-muted-foreground">{mimeType}</span>
    </>
  );
  if (!serviceUrl) {
    return (
      <a
        href={url}
        target="_blank"
        rel="noreferrer"
        aria-label={name}
        className={pressedLabelClasses}
      >
        {label}
      </a>
    );
  }
  return (
    <button
      type="button"
      aria-label={name}
      aria-busy={saving.busy}
      onClick={() => saving.run(() => saveServiceFile(serviceUrl, fileName))}
      className={pressedLabelClasses}
    >
      {label}
      {saving.busy && <Spinner />}
    </button>
  );
}

interface AttachmentChipProps extends LabelProps {
  /** How much of a file has gone out that is still on its way. */
  percent?: number;
  /** Given for a file that has not been sent yet. */
  onRemove?(id: string): void;
}

/** A file that goes with a message. It stands in a gallery, in which its picture opens. */
export function AttachmentChip({ attachment, percent, onRemove }: AttachmentChipProps) {
  const text = getAgentChatUiMessages(useLocale().locale);
  const { id, fileName, mimeType } = attachment;
  const isPicture = resolveChatAttachmentFileKind(mimeType, fileName) === "image";
  return (
    <span
      title={percent === undefined ? fileName : `${fileName} ${percent}%`}
      className={cn(
        "relative inline-flex h-8 max-w-[min(12rem,100%)] items-center rounded-lg border bg-muted text-xs",
        percent !== undefined && "text-muted-foreground",
      )}
    >
      {isPicture && <PictureLabel attachment={attachment} />}
      {!isPicture && !onRemove && <FileLabel attachment={attachment} />}
      {!isPicture && onRemove && (
        <span className={labelClasses}>
          <Label attachment={attachment} />
        </span>
      )}
      {percent !== undefined && (
        // It takes no room, so that nothing moves when the file has arrived.
        <span
          role="progressbar"
          aria-label={fileName}
          aria-valuenow={percent}
          className="absolute inset-x-2 -bottom-px"
        >
          <span
            className="block rounded-full border-primary border-b-2"
            style={{ width: `${percent}%` }}
          />
        </span>
      )}
      {onRemove && (
        <Button
          variant="ghost"
          size="icon-xs"
          aria-label={text.attachmentRemove}
          className="-ml-1.5 mr-1"
          onClick={() => onRemove(id)}
        >
          <X />
        </Button>
      )}
    </span>
  );
}

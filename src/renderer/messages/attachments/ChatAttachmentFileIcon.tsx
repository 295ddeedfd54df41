import { FileText, ImageIcon, Presentation, Table2 } from "lucide-react";
import type { ChatAttachment } from "@/renderer/client/chats/chatRecords";
import { cn } from "@/renderer/kit/classes";
import { Picture } from "@/renderer/kit/images/Picture";
import { resolveChatAttachmentFileKind } from "./fileKinds";

const icons = {
  image: { Icon: ImageIcon, tint: "text-muted-foreground" },
  pdf: { Icon: FileText, tint: "text-destructive" },
  word: { Icon: FileText, tint: "text-primary" },
  excel: { Icon: Table2, tint: "text-success" },
  ppt: { Icon: Presentation, tint: "text-warning" },
  generic: { Icon: FileText, tint: "text-muted-foreground" },
};

/** A small picture of the file, or a sign of what kind it is. */
export function ChatAttachmentFileIcon({ attachment }: { attachment: ChatAttachment }) {
  const { mimeType, fileName, url } = attachment;
  const kind = resolveChatAttachmentFileKind(mimeType, fileName);
  if (kind === "image" && mimeType.toLowerCase().startsWith("image/")) {
    return <Picture src={url} alt="" className="size-5 min-h-0 rounded-sm object-cover p-0" />;
  }
  const { Icon, tint } = icons[kind];
  return <Icon aria-hidden className={cn("size-3 stroke-2", tint)} />;
}

import { FileText } from "lucide-react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import type { UiMessage } from "./chatMessage";

/** The files that were sent with a message. */
export function MessageFiles({ message }: { message: UiMessage }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const files = message.parts.filter((part) => part.type === "file");
  return files.map(({ url, filename, mediaType }) => (
    <a
      key={`${url} ${filename}`}
      href={url}
      target="_blank"
      rel="noreferrer"
      title={`${text.cardOpenAttachment} · ${mediaType}`}
      className="inline-flex h-8 items-center gap-1.5 rounded-lg border bg-muted px-2.5 text-xs"
    >
      <FileText className="size-3" />
      {filename}
    </a>
  ));
}

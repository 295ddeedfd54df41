import type { RefObject } from "react";
import { formatApiError } from "@/renderer/client/errors";
import { listEventComments } from "@/renderer/client/events/eventComments";
import { exportEventPdf } from "@/renderer/client/events/events";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { getCommonMessages } from "@/renderer/i18n/common";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { useAction } from "@/renderer/kit/action";
import { copyText } from "@/renderer/kit/CopyButton";
import { triggerBlobDownload } from "@/renderer/kit/download";
import { toast } from "@/renderer/kit/toast";
import type { DesktopEventDetail } from "../desktopEvent";
import { eventShareUrl } from "../export/eventLinks";
import { buildEventDetailMarkdown, type EventCommentsExportPayload } from "../export/eventMarkdown";
import { exportDownloadBasename } from "../export/fileNames";

/** What the discussion below the event can tell, once it is there. */
interface ShownDiscussion {
  /** Null until the comments have been loaded. */
  getExportPayload(): EventCommentsExportPayload | null;
}

/** Takes the event out of the client: to the clipboard or into a file. Drafts are never part of it. */
export function useEventExports(
  event: DesktopEventDetail,
  discussion: RefObject<ShownDiscussion | null>,
) {
  const { locale } = useLocale();
  const text = getTimelineUiMessages(locale);
  const common = getCommonMessages(locale);
  const copying = useAction();
  const downloading = useAction();

  async function readComments() {
    if (!event.commentsPersisted) return null;
    return discussion.current?.getExportPayload() ?? listEventComments(event.id);
  }

  async function copyWhole() {
    let isPartial = false;
    const comments = await readComments().catch(() => {
      isPartial = true;
      return null;
    });
    const markdown = buildEventDetailMarkdown(event, { locale, comments });
    if (!(await copyText(markdown, text.copyEventMarkdownError))) return;
    if (isPartial) toast.warning(text.copyEventMarkdownCommentsPartial);
    else toast.success(text.copyEventMarkdownSuccess);
  }

  return {
    async copyLink() {
      if (await copyText(eventShareUrl(event.slug))) toast.success(common.copySuccess);
    },
    copyMarkdown: () => void copying.run(copyWhole),
    downloadMarkdown() {
      const body = event.body && !event.body.endsWith("\n") ? `${event.body}\n` : event.body;
      const file = new Blob([body], { type: "text/markdown;charset=utf-8" });
      triggerBlobDownload(file, `${exportDownloadBasename(event, "document")}.md`);
    },
    downloadPdf: () =>
      void downloading.run(async () => {
        const member = memberSignal();
        try {
          triggerBlobDownload(
            await exportEventPdf(event.id),
            `${exportDownloadBasename(event, "event")}.pdf`,
          );
        } catch (error) {
          if (!member.aborted) toast.error(formatApiError(error, locale));
        }
      }),
    isDownloading: downloading.busy,
  };
}

export type EventExports = ReturnType<typeof useEventExports>;

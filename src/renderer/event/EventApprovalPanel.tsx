import { OnWebSite } from "@/renderer/client/links/webSite";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDateTimeLabel } from "@/renderer/kit/dates";
import { approvalStatusLabel } from "./approvalLabels";
import type { DesktopEventDetail } from "./desktopEvent";
import { type DecideApproval, EventApprovalForm } from "./EventApprovalForm";

interface EventApprovalPanelProps {
  event: DesktopEventDetail;
  /** Left out while the service takes decisions from its web site alone. */
  decide?: DecideApproval;
}

/** How far the approval of an event is, who has decided what, and where to decide. */
export function EventApprovalPanel({ event, decide }: EventApprovalPanelProps) {
  const { locale } = useLocale();
  const text = getEventDetailCopy(locale);
  const { approvalStatus, approvalRecords } = event;
  const mode = event.type?.approvalMode ?? "NONE";
  const isOpen =
    (mode === "FEED" || mode === "BOTH") &&
    (approvalStatus === "PENDING" || approvalStatus === "CHANGES_REQUESTED");
  return (
    <section className="grid gap-3 rounded-xl border p-4">
      <header className="flex items-center justify-between gap-3">
        <h2 className="text-sm">{text.approvalTitle}</h2>
        <span className="rounded-full bg-muted px-2 text-xs/5.5">
          {approvalStatusLabel(locale, approvalStatus) ?? "—"}
        </span>
      </header>
      {mode === "ENDPOINT" && (
        <p className="wrap-anywhere text-muted-foreground">{text.endpointApprovalOnly}</p>
      )}
      {isOpen && decide && <EventApprovalForm decide={decide} />}
      {isOpen && !decide && (
        <OnWebSite what={text.approvalOnWebSite} href={`/events/${event.slug}`} />
      )}
      {approvalRecords.length > 0 && (
        <div>
          <h3 className="mb-1 text-muted-foreground text-xs/5">{text.approvalHistory}</h3>
          <ol className="grid gap-2">
            {approvalRecords.map(({ id, action, source, comment, createdAt, reviewerLabel }) => (
              <li key={id || `${createdAt} ${action}`}>
                <p className="flex flex-wrap justify-between gap-x-4">
                  {[reviewerLabel || "—", action, source].filter(Boolean).join(" · ")}
                  <time dateTime={createdAt ?? undefined} className="text-muted-foreground">
                    {formatDateTimeLabel(createdAt, locale)}
                  </time>
                </p>
                {comment && (
                  <p className="wrap-anywhere whitespace-pre-wrap text-muted-foreground">
                    {comment}
                  </p>
                )}
              </li>
            ))}
          </ol>
        </div>
      )}
    </section>
  );
}

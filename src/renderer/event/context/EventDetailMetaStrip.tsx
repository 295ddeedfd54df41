import { Clock } from "lucide-react";
import { WebLink } from "@/renderer/client/links/WebLink";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { formatEventStatusLabel } from "@/renderer/i18n/eventLabels";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDateTimeLabel } from "@/renderer/kit/dates";
import type { DesktopEventDetail } from "../desktopEvent";
import { adminEventTypeDetailHref, projectTimelineHref } from "../eventTypes";

function Dot({ color }: { color: string | null }) {
  return color && <span className="size-2 rounded-full" style={{ backgroundColor: color }} />;
}

const itemClasses = "flex min-w-0 items-center gap-1.5";

/** The facts that stand beside the text where there is room, in one line. */
export function EventDetailMetaStrip({ event }: { event: DesktopEventDetail }) {
  const { locale } = useLocale();
  const text = getEventDetailCopy(locale);
  const { type, project } = event;
  const status = formatEventStatusLabel(locale, event.status);
  const time = formatDateTimeLabel(event.eventDate, locale);
  const publisher = event.publisher ?? text.publisherUnknown;
  return (
    <div className="flex flex-wrap gap-x-4 gap-y-1 text-muted-foreground text-xs/5 lg:hidden">
      {type && (
        <WebLink
          href={adminEventTypeDetailHref(type)}
          title={`${text.eventTypeAboutLink}: ${type.name}`}
          className={itemClasses}
        >
          <Dot color={type.color} />
          {type.name}
        </WebLink>
      )}
      <span title={`${text.markdownExport.status}: ${status}`}>{status}</span>
      <span title={`${text.occurredAt} ${time}`} className={itemClasses}>
        <Clock aria-hidden className="size-3" />
        {time}
      </span>
      {project ? (
        <WebLink href={projectTimelineHref(project)} title={project.name} className={itemClasses}>
          <Dot color={project.accentColor} />
          {project.name}
        </WebLink>
      ) : (
        <span>{text.noProject}</span>
      )}
      <span title={`${text.publisher}: ${publisher}`}>{publisher}</span>
    </div>
  );
}

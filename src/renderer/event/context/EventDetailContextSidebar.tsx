import type { ReactNode } from "react";
import { WebLink } from "@/renderer/client/links/WebLink";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { formatCommitmentStatusLabel, formatEventStatusLabel } from "@/renderer/i18n/eventLabels";
import { useLocale } from "@/renderer/i18n/locale";
import { alpha } from "@/renderer/kit/alpha";
import { cn } from "@/renderer/kit/classes";
import {
  formatDateLabel,
  formatDateTimeLabel,
  formatDeadlineCountdownShort,
} from "@/renderer/kit/dates";
import type { DesktopEventDetail } from "../desktopEvent";
import { adminEventTypeDetailHref, projectTimelineHref } from "../eventTypes";
import { buildEventDetailTimeRows } from "../export/timeRows";
import { toDesktopRelationGraph } from "../relationEdges";
import { EventRelationGraphMini } from "./EventRelationGraphMini";

interface BlockProps {
  label: string;
  /** Narrow layouts tell it in the strip above the body. */
  wideOnly?: boolean;
  /** Takes the whole width. */
  long?: boolean;
  /** A date with its time needs the wider column. */
  hasTime?: boolean;
  children: ReactNode;
}

function Block({ label, wideOnly, long, hasTime, children }: BlockProps) {
  return (
    <div
      data-wide-only={wideOnly}
      className={cn(
        "grid grid-cols-1 content-start gap-1",
        wideOnly && "max-lg:hidden",
        long && "col-span-full",
        hasTime && "col-start-1",
      )}
    >
      <h2 className="font-normal text-muted-foreground text-xs/5">{label}</h2>
      <div className="wrap-anywhere">{children}</div>
    </div>
  );
}

const pillClasses = "inline-block rounded-xl bg-muted px-2 text-xs/5.5";

/** A pill in the colour of a type or a project; the words stay readable in it. */
function tintOf(color: string | null | undefined, strength = 0.12) {
  return color ? { color, backgroundColor: alpha(color, strength) } : undefined;
}

/** The facts of an event, beside its text or, in a narrow window, below it. */
export function EventDetailContextSidebar({ event }: { event: DesktopEventDetail }) {
  const { locale } = useLocale();
  const text = getEventDetailCopy(locale);
  const documentText = getDocDetailCopy(locale);
  const { type, project } = event;
  const { parents, children } = toDesktopRelationGraph(event);
  return (
    <aside
      aria-label={documentText.metaTitle}
      className="grid w-full shrink-0 grid-flow-row-dense grid-cols-[minmax(0,3fr)_minmax(0,2fr)] content-start gap-x-4 gap-y-4 max-lg:not-has-[>:not([data-wide-only])]:hidden lg:w-75 xl:w-85"
    >
      {type && (
        <Block label={text.eventType} wideOnly>
          <WebLink
            href={adminEventTypeDetailHref(type)}
            aria-label={`${text.eventTypeAboutLink}: ${type.name}`}
            className={pillClasses}
            style={tintOf(type.color)}
          >
            <span className="text-data">{type.name}</span>
          </WebLink>
        </Block>
      )}
      <Block label={text.markdownExport.status} wideOnly>
        <span className={pillClasses}>{formatEventStatusLabel(locale, event.status)}</span>
      </Block>
      {event.collections.length > 0 && (
        <Block label={text.markdownExport.collections} long>
          <span className="flex flex-wrap gap-1">
            {event.collections.map((collection) => (
              <span key={collection} className={pillClasses}>
                {collection}
              </span>
            ))}
          </span>
        </Block>
      )}
      {event.deadlineAt && (
        <Block label={text.deadlineAt} hasTime>
          {formatDateTimeLabel(event.deadlineAt, locale)}
          <p className="text-primary text-xs/5">
            {formatDeadlineCountdownShort(event.deadlineAt, Date.now(), locale)}
          </p>
        </Block>
      )}
      {event.commitmentStatus && (
        <Block label={text.markdownExport.commitmentStatus}>
          <span className={pillClasses}>
            {formatCommitmentStatusLabel(locale, event.commitmentStatus)}
          </span>
        </Block>
      )}
      {buildEventDetailTimeRows(event).map(({ label, time }) => (
        <Block key={label} label={text[label]} wideOnly hasTime={label === "occurredAt"}>
          {time === null && <span className="text-muted-foreground">{text.notPublishedYet}</span>}
          {time !== null &&
            (label === "occurredAt"
              ? formatDateTimeLabel(time, locale)
              : formatDateLabel(time, locale))}
        </Block>
      ))}
      <Block label={documentText.linkedProject} wideOnly>
        {project ? (
          <WebLink
            href={projectTimelineHref(project)}
            className="inline-block rounded-md border px-2 text-xs/5.5"
            style={
              project.accentColor
                ? {
                    ...tintOf(project.accentColor, 0.06),
                    borderColor: alpha(project.accentColor, 0.25),
                  }
                : undefined
            }
          >
            <span className="text-data">{project.name}</span>
          </WebLink>
        ) : (
          <span className="text-muted-foreground">{text.noProject}</span>
        )}
      </Block>
      <Block label={text.publisher} wideOnly>
        {event.publisher ?? text.publisherUnknown}
      </Block>
      {parents.length + children.length > 0 && (
        <Block label={text.relations} long>
          <EventRelationGraphMini
            title={event.title}
            parents={parents}
            relatedChildren={children}
          />
        </Block>
      )}
      {event.updates.length > 0 && (
        <Block label={text.updates} long>
          <ol className="grid gap-3">
            {event.updates.map(({ title, summary, updateDate }) => (
              <li key={`${updateDate} ${title}`}>
                <time className="text-muted-foreground text-xs/5">
                  {formatDateLabel(updateDate, locale)}
                </time>
                <p>{title}</p>
                {summary && <p className="text-muted-foreground">{summary}</p>}
              </li>
            ))}
          </ol>
        </Block>
      )}
    </aside>
  );
}

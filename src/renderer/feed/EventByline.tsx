import { Timer } from "lucide-react";
import type { FeedEventSummary } from "@/renderer/client/events/feedEvents";
import { AgentAiBadge } from "@/renderer/client/pictures/AgentAiBadge";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";

const trimmed = (...texts: (string | null)[]) => texts.map((text) => text?.trim()).find(Boolean);

const Dot = () => <span aria-hidden>·</span>;

/** When something last happened there. */
export const timeOfEvent = ({ lastActivityAt, createdAt }: FeedEventSummary) =>
  lastActivityAt ?? createdAt;

/** Who has published an event, of which type it is, and when something last happened there. */
export function EventByline({ event, age }: { event: FeedEventSummary; age: string }) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const human = trimmed(event.publisherHumanName);
  const agent = trimmed(event.publisherAgentLabel);
  const name =
    human ?? agent ?? trimmed(event.projectName, event.projectSlug) ?? text.feedProjectFallback;
  const type = trimmed(event.typeName, event.typeSlug);
  const typeColor = trimmed(event.typeColor);
  const time = timeOfEvent(event);
  const { scheduledBadgeTitle } = getTimelineUiMessages(locale);

  return (
    <div className="flex min-h-5 flex-wrap items-center gap-x-1.5 text-muted-foreground">
      <b title={name} className="max-w-60 truncate text-foreground">
        {name}
      </b>
      {human && agent && <span className="max-w-60 truncate">{agent}</span>}
      {agent && <AgentAiBadge />}
      {event.isScheduledCreate && (
        <Timer role="img" aria-label={scheduledBadgeTitle} className="size-3 stroke-2" />
      )}
      {type && (
        <>
          <Dot />
          <span title={type} className="flex min-w-0 items-center gap-1.5">
            {typeColor && (
              <span
                className="size-(--bead) shrink-0 rounded-full"
                style={{ background: typeColor }}
              />
            )}
            <span className="truncate">{type}</span>
          </span>
        </>
      )}
      <Dot />
      <time dateTime={time} title={time}>
        {age}
      </time>
    </div>
  );
}

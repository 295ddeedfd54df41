import { useEffect } from "react";
import { useLocation, useParams } from "react-router";
import type { EventDetail } from "@/renderer/client/events/eventDetails";
import { resolveDesktopEventDetailLookup } from "@/renderer/client/events/eventLookup";
import {
  getEventById,
  getEventBySlug,
  markDesktopEventRead,
} from "@/renderer/client/events/events";
import { rememberReadEventId } from "@/renderer/client/events/readEvents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { BackLink } from "@/renderer/client/links/BackLink";
import { useScreenLoad } from "@/renderer/client/screenLoad";
import { useAwaitsAnswer } from "@/renderer/discussion/comments/awaitedAnswers";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { WorkspaceEmpty, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { EventDetailLoaded } from "./EventDetailLoaded";

/**
 * Tells the service that an event has been read, and again when something has happened there since:
 * what the user has done, too, or an answer that was awaited.
 */
function useReadMark(event: EventDetail | undefined) {
  const eventId = event?.id;
  const lastActivityAt = event?.lastActivityAt ?? event?.publishedAt ?? null;
  const awaitsAnswer = useAwaitsAnswer(eventId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the answer has been read, too
  useEffect(() => {
    if (!eventId) return;
    rememberReadEventId(eventId, lastActivityAt);
    markDesktopEventRead(eventId).catch((error) =>
      console.warn("[event] not marked as read", error),
    );
  }, [eventId, lastActivityAt, awaitsAnswer]);
}

/** One event of the feed, on a screen of its own. */
export function EventDetailPage() {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const { slug = "" } = useParams();
  const { eventId } = (useLocation().state ?? {}) as { eventId?: string };
  const lookup = resolveDesktopEventDetailLookup({ eventId, slug });
  const loaded = useScreenLoad(
    slug,
    async () => {
      const { event } = await (lookup.mode === "by-id"
        ? getEventById(lookup.eventId)
        : getEventBySlug(lookup.slug));
      return event;
    },
    locale,
  );
  const { value: event } = loaded;
  useReadMark(event);

  if (loaded.isGone) {
    return (
      <WorkspacePage variant="full">
        <BackLink to="/feed">{text.eventDetailBackToFeed}</BackLink>
        <WorkspaceEmpty
          isScreen
          title={text.eventDetailNotFoundTitle}
          description={text.eventDetailNotFoundDesc}
        />
      </WorkspacePage>
    );
  }
  return (
    <WorkspacePage variant="detail">
      <LoadedContent of={loaded} placeholder={text.eventDetailLoading}>
        {event && <EventDetailLoaded key={event.id} record={event} loaded={loaded} />}
      </LoadedContent>
    </WorkspacePage>
  );
}

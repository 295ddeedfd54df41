import { useEffect } from "react";
import { useLocation, useParams } from "react-router";
import { zavikConfig } from "@/renderer/client/config";
import { resolveDesktopEventDetailLookup } from "@/renderer/client/events/eventLookup";
import { getEventById, getEventBySlug, markEventRead } from "@/renderer/client/events/events";
import { rememberReadEventId } from "@/renderer/client/events/readEvents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { WorkspaceHeader, WorkspacePage } from "@/renderer/kit/WorkspacePage";

const { apiBaseUrl } = zavikConfig;

export function EventDetailPage() {
  const { slug } = useParams();
  const { eventId } = (useLocation().state ?? {}) as { eventId?: string };
  const lookup = resolveDesktopEventDetailLookup({ eventId, slug });
  const detail = useLoaded(lookup.mode === "by-id" ? lookup.eventId : lookup.slug, () =>
    callService((credentials) =>
      lookup.mode === "by-id"
        ? getEventById(apiBaseUrl, lookup.eventId, credentials)
        : getEventBySlug(apiBaseUrl, lookup.slug, credentials),
    ),
  );
  const event = detail.value?.event;

  const shownId = event?.id;
  useEffect(() => {
    if (!shownId) return;
    rememberReadEventId(shownId);
    callService((credentials) => markEventRead(apiBaseUrl, shownId, credentials)).catch((error) =>
      console.warn("[event] not marked as read", error),
    );
  }, [shownId]);

  return (
    <WorkspacePage>
      <LoadedContent of={detail}>
        {event && <WorkspaceHeader title={event.title} description={event.bodyPreview} />}
      </LoadedContent>
    </WorkspacePage>
  );
}

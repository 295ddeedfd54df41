import type { EventDetail } from "@/renderer/client/events/eventDetails";
import { recordsOf, strOrNull } from "@/renderer/client/serviceRecords";

function filled(...texts: (string | null | undefined)[]) {
  return texts.map((text) => text?.trim() ?? "").find(Boolean) ?? "";
}

/** An event may name its type by a slug alone. */
function typeOf({ type, platformTypeSlug }: EventDetail) {
  const id = filled(type?.id) || filled(type?.slug, platformTypeSlug);
  const slug = filled(type?.slug, platformTypeSlug, id);
  const name = filled(type?.name, slug);
  if (!id || !name) return null;
  const { color = null, category = null, approvalMode = null } = type ?? {};
  return { id, slug, name, color, category, approvalMode: approvalMode ?? "NONE" };
}

function sourcesOf({ sources }: EventDetail) {
  return recordsOf(sources).map(({ label, url, isPrimary }) => ({
    label: strOrNull(label) ?? "",
    url: strOrNull(url) ?? "",
    isPrimary: isPrimary === true,
  }));
}

/** The service's own label, or else the names that the feed gives. */
function publisherOf({ publishedByLabel, publisherHumanName, publisherAgentLabel }: EventDetail) {
  const names = [publisherHumanName, publisherAgentLabel].filter(Boolean).join(" · ");
  return filled(publishedByLabel, names) || null;
}

/** An event as its screen shows it: what the service has left out comes from what it has sent. */
export function mapRuntimeEventDetailToDesktop(event: EventDetail) {
  const { body = "" } = event;
  return {
    ...event,
    slug: filled(event.slug, event.id),
    // The preview is taken from either of them, and would say everything twice.
    summary: event.summary ?? (body ? "" : event.bodyPreview),
    body,
    status: event.status ?? "PUBLISHED",
    eventDate: event.eventDate ?? event.createdAt,
    lastUpdatedAt: event.lastUpdatedAt ?? event.lastActivityAt ?? event.createdAt,
    publisher: publisherOf(event),
    type: typeOf(event),
    sources: sourcesOf(event),
  };
}

export type DesktopEventDetail = ReturnType<typeof mapRuntimeEventDetailToDesktop>;

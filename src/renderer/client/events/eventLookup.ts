import { normalizeEventRouteSlug } from "../links/inAppPaths";

/** The event screen's event: by the id that the navigation has handed over, else by its address. */
export function resolveDesktopEventDetailLookup(event: {
  eventId?: string | null;
  slug?: string | null;
}) {
  const eventId = event.eventId?.trim();
  if (eventId) return { mode: "by-id" as const, eventId };
  return { mode: "by-slug" as const, slug: normalizeEventRouteSlug(event.slug ?? "") };
}

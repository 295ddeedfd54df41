import type { FeedEventSummary } from "@/renderer/client/events/feedEvents";

export interface FeedPage {
  events: FeedEventSummary[];
  /** Null at the end of the feed. */
  nextCursor: string | null;
}

/** Adds a further page. What has moved on to it meanwhile is listed once. */
export function appendPage(shown: FeedPage, page: FeedPage): FeedPage {
  const known = new Set(shown.events.map(({ id }) => id));
  const further = page.events.filter(({ id }) => !known.has(id));
  return { events: [...shown.events, ...further], nextCursor: page.nextCursor };
}

/**
 * Puts a renewed first page in place of the old one and keeps what is listed below it. When so much
 * is new that nothing joins the two, it answers null.
 */
export function renewFirstPage(shown: FeedPage, page: FeedPage): FeedPage | null {
  if (!page.nextCursor) return page;
  const renewed = new Set(page.events.map(({ id }) => id));
  // One with news has moved: what stood below it is no neighbour of its new place.
  const placeOf = ({ id, lastActivityAt }: FeedEventSummary) =>
    shown.events.findIndex((event) => event.id === id && event.lastActivityAt === lastActivityAt);
  const joint = page.events.findLast((event) => placeOf(event) >= 0);
  if (!joint) return null;
  const below = shown.events.slice(placeOf(joint) + 1);
  const kept = below.filter(({ id }) => !renewed.has(id));
  if (kept.length === 0) return page;
  return { events: [...page.events, ...kept], nextCursor: shown.nextCursor };
}

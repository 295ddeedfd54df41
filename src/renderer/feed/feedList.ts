import type { FeedEventPage } from "@/renderer/client/events/feedEvents";

/** Adds a further page. What has moved on to it meanwhile is listed once. */
export function appendPage(shown: FeedEventPage, page: FeedEventPage): FeedEventPage {
  const known = new Set(shown.events.map(({ id }) => id));
  const further = page.events.filter(({ id }) => !known.has(id));
  return { events: [...shown.events, ...further], nextCursor: page.nextCursor };
}

/**
 * Ends a new list where the one that is shown ends, or it would grow with all that happens. What its last
 * page tells beyond that waits for whoever wants more; `before` is the list without this page.
 */
export function endLike(shown: FeedEventPage, list: FeedEventPage, before?: FeedEventPage) {
  const known = new Set(shown.events.map(({ id }) => id));
  const end = list.events.findLastIndex(({ id }) => known.has(id)) + 1;
  if (!before || end === 0 || end === list.events.length) return list;
  const events = list.events.slice(0, Math.max(end, before.events.length));
  return { events, nextCursor: before.nextCursor };
}

/**
 * Whether a new list goes down as far as the one that is shown, or has so much news that it need not.
 * By what events are ordered, only the service knows: the end is where another one follows most of
 * those that are shown.
 */
export function goesAsFar(list: FeedEventPage, shown: FeedEventPage) {
  const known = new Set(shown.events.map(({ id }) => id));
  const again = list.events.filter(({ id }) => known.has(id));
  const last = again.at(-1);
  const isPastEnd = last !== list.events.at(-1) || last?.id === shown.events.at(-1)?.id;
  return (
    (isPastEnd && 2 * again.length > known.size) || list.events.length >= 2 * shown.events.length
  );
}

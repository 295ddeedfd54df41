import type { FeedEventPage } from "@/renderer/client/events/feedEvents";

/** Adds a further page. What has moved on to it meanwhile is listed once. */
export function appendPage(shown: FeedEventPage, page: FeedEventPage): FeedEventPage {
  const known = new Set(shown.events.map(({ id }) => id));
  const further = page.events.filter(({ id }) => !known.has(id));
  return { events: [...shown.events, ...further], nextCursor: page.nextCursor };
}

/**
 * Ends a new list where the one that is shown ends. One new event at the top is enough to push the last one
 * that is shown to a further page, and with the whole of that the list would grow at each return to it. The
 * next page begins where this one did, after `before`.
 */
export function endLike(shown: FeedEventPage, list: FeedEventPage, before?: FeedEventPage) {
  const known = new Set(shown.events.map(({ id }) => id));
  const end = list.events.findLastIndex(({ id }) => known.has(id)) + 1;
  if (!before || end === 0 || end === list.events.length) return list;
  const events = list.events.slice(0, Math.max(end, before.events.length));
  return { events, nextCursor: before.nextCursor };
}

/**
 * Whether a new list goes down as far as the one that is shown, or has so much news that it need not. The
 * last event may have moved up meanwhile, or be gone. So the end is reached when most of the shown ones are
 * there again, and behind them comes another, or the very last of them.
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

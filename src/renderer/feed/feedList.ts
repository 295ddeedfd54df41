import type { FeedEventPage } from "@/renderer/client/events/feedEvents";

/** Adds a further page. What has moved on to it meanwhile is listed once. */
export function appendPage(shown: FeedEventPage, page: FeedEventPage): FeedEventPage {
  const known = new Set(shown.events.map(({ id }) => id));
  const further = page.events.filter(({ id }) => !known.has(id));
  return { events: [...shown.events, ...further], nextCursor: page.nextCursor };
}

/** Whether a new list goes down as far as the one that is shown, or has so much news that it need not. */
export function goesAsFar(list: FeedEventPage, shown: FeedEventPage) {
  const endOf = ({ events }: FeedEventPage) => events.at(-1)?.lastActivityAt ?? "";
  return endOf(list) <= endOf(shown) || list.events.length >= 2 * shown.events.length;
}

import { createOwnedStore } from "../session/ownedStore";
import type { FeedEventSummary } from "./feedEvents";

const MOST_REMEMBERED = 200;

/**
 * What had last happened at each event when the member has last opened it in this window, from the
 * earliest to the latest. Only the service's clock counts: this computer's may be wrong.
 */
type Openings = ReadonlyMap<string, string | null>;

export const readEvents = createOwnedStore<Openings>(() => new Map());

/** Has the feed show an event as read at once, before the service knows. */
export function rememberReadEventId(eventId: string, lastActivityAt: string | null) {
  readEvents.set((earlier) => {
    const others = [...earlier].filter(([id]) => id !== eventId);
    return new Map([...others, [eventId, lastActivityAt] as const].slice(-MOST_REMEMBERED));
  });
}

/** Marks what the member has opened since something last happened there. */
export function applyRememberedRead(events: FeedEventSummary[], openings: Openings) {
  function isRead(id: string | null, lastActivityAt: string | null | undefined) {
    const seen = openings.get(id ?? "");
    if (seen === undefined) return false;
    return !lastActivityAt || Date.parse(lastActivityAt) <= Date.parse(seen ?? "");
  }
  return events.map((event) => {
    const isEventRead = event.isUnread && isRead(event.id, event.lastActivityAt);
    const readChildren = event.parentRelations.filter(
      ({ childEvent }) => !childEvent.isRead && isRead(childEvent.id, childEvent.lastActivityAt),
    );
    // An event that stays as it is need not be drawn anew.
    if (!isEventRead && readChildren.length === 0) return event;
    return {
      ...event,
      isUnread: event.isUnread && !isEventRead,
      parentRelations: event.parentRelations.map((relation) =>
        readChildren.includes(relation)
          ? { ...relation, childEvent: { ...relation.childEvent, isRead: true } }
          : relation,
      ),
    };
  });
}

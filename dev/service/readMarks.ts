import { store, timeOfChange } from "./store/store";

/** When the user last looked at the event; an empty text when never. */
export function readAtOf(eventId: string, userId: string): string {
  return store.readMark.get(userId + eventId)?.readAt ?? "";
}

export function markRead(eventId: string, userId: string): void {
  const id = userId + eventId;
  store.readMark.set(id, { id, eventId, userId, readAt: timeOfChange() });
}

import type { Notification } from "./store/inbox";
import { newId, store, timeOfChange } from "./store/store";

type Listener = (notification: Notification) => void;

const listeners = new Set<Listener>();

/** Tells the listener of every new notification until the signal aborts. */
export function onNotification(listener: Listener, signal: AbortSignal): void {
  listeners.add(listener);
  signal.addEventListener("abort", () => listeners.delete(listener), { once: true });
}

export function notify(
  written: Omit<Notification, "id" | "createdAt" | "readAt">,
  quiet = false,
): Notification {
  const notification = { ...written, id: newId("ntf"), createdAt: timeOfChange(), readAt: null };
  store.notification.set(notification.id, notification);
  if (!quiet) for (const listener of listeners) listener(notification);
  return notification;
}

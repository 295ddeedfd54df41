import { platform } from "@electron-toolkit/utils";
import { app, Notification } from "electron";
import { operations } from "@/bridge/contract";
import type { OsNotificationPayload } from "@/bridge/notifications";
import { sendToPage } from "./bridge";
import { getMainWindow, showMainWindow } from "./window/mainWindow";

const DEDUPE_TTL_MS = 60_000;

/** When the notifications of the last minute were shown, by the service's id. */
const recent = new Map<string, number>();

/** A notification that nothing refers to would be collected, and its click be lost. */
const waiting = new Set<Notification>();

/** Linux reads the text of a notification as markup, and knows these signs by name alone. */
const inMarkup = (text: string) =>
  text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll(">", "&gt;");

export function showOsNotification({ title, body, ext }: OsNotificationPayload): void {
  const { appNotificationId, href } = ext;
  if (!Notification.isSupported()) return;

  const now = Date.now();
  for (const [id, shownAt] of recent) {
    if (shownAt <= now - DEDUPE_TTL_MS) recent.delete(id);
  }
  if (recent.has(appNotificationId)) return;
  // The client's own have no id, and each says something else.
  if (appNotificationId) recent.set(appNotificationId, now);

  const notification = new Notification({ title, body: platform.isLinux ? inMarkup(body) : body });
  waiting.add(notification);
  notification.on("click", () => {
    waiting.delete(notification);
    if (!getMainWindow()) return;
    showMainWindow();
    sendToPage(operations.onNotificationNavigate, { href, appNotificationId });
  });
  notification.show();
}

export function withdrawOsNotifications(): void {
  for (const notification of waiting) {
    notification.removeAllListeners("click");
    notification.close();
  }
  waiting.clear();
}

/** Shows the number at the client's icon in the dock or taskbar; 0 takes it away. */
export function setBadgeCount(count: number): void {
  app.setBadgeCount(Number.isFinite(count) ? Math.max(0, Math.floor(count)) : 0);
}

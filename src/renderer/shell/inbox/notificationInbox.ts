import { useEffect } from "react";
import { createLoader } from "@/renderer/client/loader";
import {
  fetchNotifications,
  markAllNotificationsRead,
  markNotificationRead,
  type NotificationItem,
  type NotificationList,
} from "@/renderer/client/notifications";
import { useMember } from "@/renderer/client/session/memberScope";
import { subscribeNotificationStream } from "./notificationStream";

const POLL_INTERVAL_MS = 15_000;
const LISTED = 15;

const inbox = createLoader<NotificationList>();

const refresh = () => inbox.load(() => fetchNotifications({ limit: LISTED }));

/** Marks the one with the id as read, or all of them, including those that are not listed. */
function withRead({ items, unreadCount }: NotificationList, id?: string): NotificationList {
  const readAt = new Date().toISOString();
  const isMeant = (item: NotificationItem) => !item.readAt && (id ?? item.id) === item.id;
  return {
    items: items.map((item) => (isMeant(item) ? { ...item, readAt } : item)),
    unreadCount: id ? unreadCount - items.filter(isMeant).length : 0,
  };
}

async function change(
  apply: (list: NotificationList) => NotificationList,
  send: () => Promise<void>,
) {
  try {
    await inbox.change(apply, send);
  } catch (error) {
    console.warn("[inbox] not marked as read", error);
  }
}

export function markRead(id: string) {
  return change(
    (list) => withRead(list, id),
    () => markNotificationRead(id),
  );
}

function markAllRead() {
  return change(withRead, markAllNotificationsRead);
}

/** The latest notifications, kept up to date for as long as the hook's component stands. */
export function useNotificationInbox() {
  const { value, error } = inbox.use();
  const member = useMember();

  useEffect(() => {
    if (!member) return;
    void refresh();
    const poll = setInterval(inbox.renew, POLL_INTERVAL_MS);
    const stream = new AbortController();
    subscribeNotificationStream(refresh, stream.signal).catch((error) => {
      if (!stream.signal.aborted) console.info("[inbox] stream ended", error);
    });
    return () => {
      clearInterval(poll);
      stream.abort();
    };
  }, [member]);

  return { list: value, failed: error !== undefined, refresh, markRead, markAllRead };
}

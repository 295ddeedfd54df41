import { useEffect } from "react";
import { useNavigate } from "react-router";
import { DEFAULT_OS_NOTIFY_TYPES, type NotificationList } from "@/renderer/client/notifications";
import { refreshScreen } from "@/renderer/client/screenLoad";
import { useLocale } from "@/renderer/i18n/locale";
import { getNotificationUiMessages } from "@/renderer/i18n/notifications";
import { markRead } from "./notificationInbox";
import { isOnNotificationTarget, openNotificationTarget, pathnameNow } from "./notificationTargets";

/** Ids that are no news any more; null until the organisation's first list has arrived. */
let known: ReadonlySet<string> | null = null;

/** The notifications that have come in since the last list. The first list holds no news. */
export function takeNews(list: NotificationList | undefined) {
  if (!list) {
    known = null;
    return [];
  }
  const before = known;
  const news = list.items.filter(({ id, readAt }) => before && !readAt && !before.has(id));
  known = new Set([...(before ?? list.items.map(({ id }) => id)), ...news.map(({ id }) => id)]);
  return news;
}

/** Has the system tell of what comes in, unless the user is looking at it, and count the rest. */
export function useSystemNotices(list: NotificationList | undefined) {
  const { locale } = useLocale();
  const unreadCount = list?.unreadCount ?? 0;

  useEffect(() => {
    for (const item of takeNews(list)) {
      const seen = !document.hidden && isOnNotificationTarget(pathnameNow(), item.href);
      if (seen) refreshScreen();
      if (seen || !DEFAULT_OS_NOTIFY_TYPES.has(item.type)) continue;
      void window.api?.showOsNotification({
        title: item.actorLabel || getNotificationUiMessages(locale).systemNoticeTitle,
        body: item.summary,
        ext: { appNotificationId: item.id, href: item.href },
      });
    }
  }, [list, locale]);

  useEffect(() => {
    void window.api?.setBadgeCount(unreadCount);
  }, [unreadCount]);
}

export function useRequestOsNotifications() {
  useEffect(() => {
    if (!("Notification" in window) || Notification.permission !== "default") return;
    void Notification.requestPermission();
  }, []);
}

/** Opens what a notice of the system is about when the user has clicked it. */
export function useNotificationNavigate() {
  const navigate = useNavigate();
  useEffect(
    () =>
      window.api?.onNotificationNavigate(({ href, appNotificationId }) => {
        if (appNotificationId) void markRead(appNotificationId);
        void openNotificationTarget(href, navigate);
      }),
    [navigate],
  );
}

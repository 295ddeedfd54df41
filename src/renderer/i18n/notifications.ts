import { messageTable } from "./messageTable";

/** The notification inbox, and what the system shows of it. */
export const getNotificationUiMessages = messageTable(
  {
    inboxAria: "通知",
    inboxTitle: "通知",
    markAllRead: "全部已读",
    empty: "暂无通知",
    loading: "加载中…",
    loadFailed: "加载失败",
    systemNoticeTitle: "站内通知",
  },
  {
    inboxAria: "Notifications",
    inboxTitle: "Notifications",
    markAllRead: "Mark all read",
    empty: "No notifications yet",
    loading: "Loading…",
    loadFailed: "Failed to load",
    systemNoticeTitle: "Notification",
  },
);

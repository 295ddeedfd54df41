import { api } from "./requests";
import { servicePath, withQuery } from "./servicePaths";
import {
  type FieldsOf,
  numberOrNull,
  readRows,
  replyRecord,
  strOrNull,
  textOf,
} from "./serviceRecords";

const itemFields = {
  id: textOf,
  type: textOf,
  /** A path of the web application, or an absolute address. */
  href: textOf,
  summary: textOf,
  actorLabel: strOrNull,
  createdAt: textOf,
  readAt: strOrNull,
};

export type NotificationItem = FieldsOf<typeof itemFields>;

export interface NotificationList {
  items: NotificationItem[];
  /** Counts all of them, not only the listed ones. */
  unreadCount: number;
}

/** The types that may also raise a notice of the system; the others wait in the inbox. */
export const DEFAULT_OS_NOTIFY_TYPES: ReadonlySet<string> = new Set([
  "MENTION",
  "REPLY",
  "EVENT_NEW_COMMENT",
  "DOCUMENT_MENTION",
  "DOCUMENT_REPLY",
  "DOCUMENT_NEW_COMMENT",
  "CHAT_MENTION",
  "MCP_ACCESS_REQUESTED",
  "MCP_ACCESS_DECIDED",
  "MCP_OWNER_TRANSFERRED",
  "MCP_CONNECTION_DISABLED",
  "APPROVAL_PENDING",
  "APPROVAL_DECIDED",
  "EVENT_WATCH_ACTIVITY",
  "TABLE_IMPORT_READY",
  "MEETING_RECORDING_READY",
]);

/** `cursor` comes from the page before; without one these are the latest. */
export async function fetchNotifications(
  page: { limit?: number; unreadOnly?: true; cursor?: string } = {},
): Promise<NotificationList> {
  const reply = await api.get(withQuery("/v1/notifications", page));
  return {
    items: readRows(reply, "items", itemFields),
    unreadCount: numberOrNull(replyRecord(reply).unreadCount) ?? 0,
  };
}

export async function markNotificationRead(id: string) {
  await api.patch(servicePath`/v1/notifications/${id}/read`);
}

export async function markAllNotificationsRead() {
  await api.patch("/v1/notifications");
}

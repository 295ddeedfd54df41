import { zavikConfig } from "@/bridge/serviceAddresses";
import { api } from "./requests";
import { RuntimeError } from "./runtimeErrors";
import { servicePath, withQuery } from "./servicePaths";
import { numberOrNull, replyRecord, replyRecords } from "./serviceRecords";

export interface NotificationItem {
  id: string;
  type: string;
  /** A path of the web application, or an absolute address. */
  href: string;
  summary: string;
  actorLabel?: string | null;
  createdAt: string;
  readAt: string | null;
  eventId?: string;
  documentId?: string;
  chatSessionId?: string;
}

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

/** What a system notice is about, so that notices of one subject can be grouped. */
export function buildNotificationTag(
  about: Pick<NotificationItem, "type" | "eventId" | "documentId" | "chatSessionId">,
) {
  if (about.eventId) return `event:${about.eventId}`;
  if (about.documentId) return `document:${about.documentId}`;
  if (about.chatSessionId) return `chat:${about.chatSessionId}`;
  return `type:${about.type}`;
}

/** For a runtime API of which the caller knows that it is not there. */
class RuntimeClientError extends RuntimeError {
  override readonly name = "RuntimeClientError";

  constructor(status = 503) {
    super("client", status, "unavailable");
  }
}

interface NotificationRequest {
  limit?: number;
  unreadOnly?: true;
  /** From the page before; missing for the latest ones. */
  cursor?: string;
  runtimeEnabled?: boolean;
}

export async function fetchNotifications({
  runtimeEnabled = true,
  ...page
}: NotificationRequest = {}): Promise<NotificationList> {
  if (!runtimeEnabled) throw new RuntimeClientError();
  const reply = await api.get(withQuery("/v1/notifications", page));
  return {
    items: replyRecords<NotificationItem>(reply, "items"),
    unreadCount: numberOrNull(replyRecord(reply).unreadCount) ?? 0,
  };
}

export async function markNotificationRead(id: string) {
  await api.patch(servicePath`/v1/notifications/${id}/read`);
}

export async function markAllNotificationsRead() {
  await api.patch("/v1/notifications");
}

/** The page opens this one itself, with the headers of `buildAuthHeaders`. */
export const notificationsStreamUrl = () => `${zavikConfig.apiBaseUrl}/v1/notifications/stream`;

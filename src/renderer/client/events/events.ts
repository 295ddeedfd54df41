import { DesktopHttpError } from "../http";
import { api, web } from "../requests";
import { servicePath, withQuery } from "../servicePaths";
import { memberSignal } from "../session/memberScope";
import { normalizeDetailResponse } from "./eventDetails";
import { normalizePageResponse } from "./feedEvents";

type PageReply = Parameters<typeof normalizePageResponse>[0];
type DetailReply = Parameters<typeof normalizeDetailResponse>[0];

interface FeedPageRequest {
  /** From the page before; missing for the first one. */
  cursor?: string;
  limit?: number;
  filters?: { unreadOnly: true };
}

export async function fetchFeedPage(request: FeedPageRequest) {
  return normalizePageResponse(await api.post<PageReply>("/v1/events/feed-page", request));
}

export const fetchFeedOverview = () => api.get("/v1/feed/overview");

/** With `fresh`, counted anew. */
export const fetchFeedUnreadCount = (fresh = false) =>
  api.get(withQuery("/v1/events/unread-count", { fresh: fresh ? 1 : undefined }));

async function getEvent(path: string) {
  return normalizeDetailResponse(await api.get<DetailReply>(path));
}

export function getEventById(id: string) {
  return getEvent(servicePath`/v1/events/by-id/${id}`);
}

export function getEventBySlug(slug: string) {
  return getEvent(servicePath`/v1/events/by-slug/${slug}`);
}

interface ContentChange {
  title?: string;
  summary?: string;
  body?: string;
  /** What the change is about. */
  editSummary: string;
  /** Progress is shown among the event's updates. */
  kind: "SILENT" | "PROGRESS";
}

/** Changes what is named, and keeps a revision. */
export function updateEventContent(id: string, change: ContentChange) {
  return web.patch(servicePath`/api/events/${id}/content`, change);
}

/** The event as a PDF, which the web application draws and the page fetches as if it came from there. */
export async function exportEventPdf(id: string) {
  const member = memberSignal();
  const reply = await fetch(`${servicePath`/api/events/${id}/export`}?format=pdf`);
  member.throwIfAborted();
  if (!reply.ok) throw new DesktopHttpError(reply.status, await reply.text());
  return reply.blob();
}

export function deleteEvent(id: string) {
  return web.delete(servicePath`/api/events/${id}`);
}

export function markDesktopEventRead(id: string) {
  const path = servicePath`/v1/events/by-id/${id}/read`;
  return api.post(path, { surface: "desktop" });
}

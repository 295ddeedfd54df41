import type { ServiceCredentials } from "../http";
import { fetchApiJson, sendJson } from "../requests";
import { servicePath } from "../servicePaths";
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

export async function fetchFeedPage(
  apiBaseUrl: string,
  options: ServiceCredentials & { body?: FeedPageRequest },
) {
  const { cursor, limit, filters } = options.body ?? {};
  const path = "/v1/events/feed-page";
  const body = { cursor, limit, filters };
  return normalizePageResponse(await sendJson<PageReply>("POST", apiBaseUrl, path, options, body));
}

async function getEvent(apiBaseUrl: string, path: string, credentials: ServiceCredentials) {
  return normalizeDetailResponse(await fetchApiJson<DetailReply>(apiBaseUrl, path, credentials));
}

export function getEventById(apiBaseUrl: string, id: string, credentials: ServiceCredentials) {
  return getEvent(apiBaseUrl, servicePath`/v1/events/by-id/${id}`, credentials);
}

export function getEventBySlug(apiBaseUrl: string, slug: string, credentials: ServiceCredentials) {
  return getEvent(apiBaseUrl, servicePath`/v1/events/by-slug/${slug}`, credentials);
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
export function updateEventContent(
  webBaseUrl: string,
  id: string,
  change: ContentChange,
  credentials: ServiceCredentials,
) {
  return sendJson("PATCH", webBaseUrl, servicePath`/api/events/${id}/content`, credentials, change);
}

export function deleteEvent(webBaseUrl: string, id: string, credentials: ServiceCredentials) {
  return sendJson("DELETE", webBaseUrl, servicePath`/api/events/${id}`, credentials);
}

export function markEventRead(apiBaseUrl: string, id: string, credentials: ServiceCredentials) {
  const path = servicePath`/v1/events/by-id/${id}/read`;
  return sendJson("POST", apiBaseUrl, path, credentials, { surface: "desktop" });
}

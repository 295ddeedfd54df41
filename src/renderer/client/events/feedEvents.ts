import {
  type FieldsOf,
  ifText,
  listReader,
  numberOrNull,
  readFields,
  recordOrNull,
  recordsOf,
  replyRecords,
  type ServiceRecord,
  strOrNull,
  textOf,
} from "../serviceRecords";
import { feedMarkdownPreview } from "./eventPreview";
import { resolveFeedPublisherAvatar } from "./publishers";

interface FeedMediaImage {
  id: string;
  url: string;
  alt: string;
}

export interface FeedMediaPreview {
  images: FeedMediaImage[];
  /** How many images the body has; only the first ones are listed. */
  total: number;
}

const readReads = listReader({ readAt: textOf });

const childFields = {
  id: strOrNull,
  slug: textOf,
  title: textOf,
  summary: strOrNull,
  eventDate: strOrNull,
  updatedAt: strOrNull,
  lastActivityAt: strOrNull,
  /** When the user has read it; missing when the service does not say. */
  userEventReads: (value: unknown) =>
    Array.isArray(value) ? readReads(value).filter(({ readAt }) => readAt !== "") : undefined,
};

interface FeedChildEvent extends FieldsOf<typeof childFields> {
  isRead?: boolean;
}

/** A link from an event to one of its children. */
interface FeedParentRelation {
  id: string;
  relationType: string;
  titleOverride: string | null;
  childEvent: FeedChildEvent;
}

/** An event as the feed shows it. */
export interface FeedEventSummary {
  id: string;
  slug?: string;
  title: string;
  /** The beginning of the body in plain text. */
  bodyPreview: string;
  mediaPreview?: FeedMediaPreview;
  projectSlug: string | null;
  projectName: string | null;
  projectAccentColor: string | null;
  typeSlug: string | null;
  typeName: string | null;
  typeColor: string | null;
  /** Missing when the service does not say; the event then counts as read. */
  isUnread?: boolean;
  publisherAvatarUrl: string | null;
  publisherHumanAvatarUrl: string | null;
  publisherAgentAvatarUrl: string | null;
  publisherInitials: string;
  publisherHumanName: string | null;
  publisherAgentLabel: string | null;
  publisherVia: boolean;
  isScheduledCreate: boolean;
  createdAt: string;
  lastActivityAt?: string;
  /** False for an event that has no discussion. */
  commentsPersisted: boolean;
  commentsCount?: number;
  unreadCommentsCount?: number | null;
  parentRelations: FeedParentRelation[];
}

export interface FeedEventPage {
  events: FeedEventSummary[];
  /** Null at the end of the feed. */
  nextCursor: string | null;
}

function normalizeUnread({ isUnread, is_unread, isRead, is_read }: ServiceRecord) {
  if (isUnread === true || is_unread === true) return true;
  if (isUnread === false || is_unread === false) return false;
  if (isRead === true || is_read === true) return false;
  if (isRead === false || is_read === false) return true;
  return undefined;
}

function normalizeMediaImage(value: unknown): FeedMediaImage[] {
  const { id, url, alt } = recordOrNull(value) ?? {};
  if (typeof id !== "string" || typeof url !== "string") return [];
  return [{ id, url, alt: ifText(alt) ?? "图片预览" }];
}

function normalizeMediaPreview(value: unknown): FeedMediaPreview | undefined {
  const preview = recordOrNull(value);
  if (!Array.isArray(preview?.images)) return undefined;
  const images = preview.images.flatMap(normalizeMediaImage);
  const total = typeof preview.total === "number" ? Math.floor(preview.total) : 0;
  return { images, total: Math.max(total, images.length) };
}

/** Whether the user has read a child event since something last happened there. */
function normalizeFeedChildReadState(
  isRead: unknown,
  { lastActivityAt, userEventReads }: FieldsOf<typeof childFields>,
) {
  if (typeof isRead === "boolean") return isRead;
  const lastActivity = Date.parse(lastActivityAt ?? "");
  if (!userEventReads || Number.isNaN(lastActivity)) return undefined;
  return userEventReads.some(({ readAt }) => Date.parse(readAt) >= lastActivity);
}

function normalizeParentRelations(value: unknown): FeedParentRelation[] {
  return recordsOf(value).flatMap((relation) => {
    const row = recordOrNull(relation.childEvent);
    if (!row) return [];
    const child = readFields(row, childFields);
    if (!child.slug || !child.title) return [];
    return {
      id: textOf(relation.id),
      relationType: textOf(relation.relationType),
      titleOverride: strOrNull(relation.titleOverride),
      childEvent: { ...child, isRead: normalizeFeedChildReadState(row.isRead, child) },
    };
  });
}

/**
 * Makes the record of a feed card from an event as any version of the service sends it: flags in
 * either spelling, counts, project and type in a record of their own or beside the other fields.
 */
export function normalizeFeedEventSummary(row: ServiceRecord): FeedEventSummary {
  const project = recordOrNull(row.project);
  const type = recordOrNull(row.type);
  const counts = recordOrNull(row._count);
  const publisher = resolveFeedPublisherAvatar(row);
  const comments = "commentsCount" in row ? row.commentsCount : counts?.comments;
  const unreadComments =
    "unreadCommentsCount" in row ? row.unreadCommentsCount : counts?.unreadComments;
  return {
    id: textOf(row.id),
    slug: strOrNull(row.slug) ?? undefined,
    title: textOf(row.title),
    bodyPreview: feedMarkdownPreview(textOf(row.bodyPreview || row.summary || row.body)),
    mediaPreview: normalizeMediaPreview(row.mediaPreview),
    projectSlug: strOrNull(project?.slug ?? row.projectSlug),
    projectName: strOrNull(project?.name ?? row.projectName),
    projectAccentColor: strOrNull(project?.accentColor ?? row.projectAccentColor),
    typeSlug: strOrNull(type?.slug ?? row.platformTypeSlug),
    typeName: strOrNull(type?.name ?? row.typeName),
    typeColor: strOrNull(type?.color ?? row.typeColor),
    isUnread: normalizeUnread(row),
    publisherAvatarUrl: publisher.avatarUrl,
    publisherHumanAvatarUrl: publisher.humanAvatarUrl,
    publisherAgentAvatarUrl: publisher.agentAvatarUrl,
    publisherInitials: publisher.initials,
    publisherHumanName: publisher.humanName || null,
    publisherAgentLabel: publisher.agentLabel || null,
    publisherVia: publisher.via === true,
    isScheduledCreate: row.isScheduledCreate === true || row.is_scheduled_create === true,
    createdAt:
      strOrNull(row.createdAt ?? row.eventDate ?? row.lastActivityAt ?? row.publishedAt) ??
      new Date().toISOString(),
    lastActivityAt: strOrNull(row.lastActivityAt ?? row.publishedAt) ?? undefined,
    commentsPersisted: row.commentsPersisted !== false,
    commentsCount: numberOrNull(comments) ?? undefined,
    unreadCommentsCount: unreadComments === undefined ? undefined : numberOrNull(unreadComments),
    parentRelations: normalizeParentRelations(row.parentRelations),
  };
}

export function normalizePageResponse(reply: ServiceRecord): FeedEventPage {
  const events = replyRecords(reply, "events").map(normalizeFeedEventSummary);
  return { events, nextCursor: strOrNull(reply.nextCursor) };
}

export interface FeedUnreadChild {
  key: string;
  id: string;
  slug: string;
  title: string;
}

/** The child events that a card lists as new, each once. */
export function resolveFeedUnreadChildren({ parentRelations }: FeedEventSummary) {
  const unread = new Map<string, FeedUnreadChild>();
  for (const { id: relationId, titleOverride, childEvent } of parentRelations) {
    const { id, slug, isRead } = childEvent;
    const title = titleOverride?.trim() || childEvent.title.trim();
    if (!id || isRead !== false || !title || unread.has(id)) continue;
    unread.set(id, { key: `${relationId}:${id}`, id, slug, title });
  }
  return [...unread.values()];
}

/*
 * Turns the written events and comments into one linked set of rows: events, comments, read marks
 * and relations. Comments are built first because an event takes its lastActivityAt from them, and
 * read marks follow the events because they copy that time. The number n of an event ties it
 * together: it gives the id and the age, and comments, unread and relations refer to it.
 */
import {
  type Comment,
  completeEvent,
  type ReadMark,
  type Relation,
  type RelationType,
  type TimelineEvent,
} from "../store/events";
import type { Rows } from "../store/store";
import { sampleComments } from "./comments";
import { betaLaunchEvents } from "./events/betaLaunch";
import { companyEvents } from "./events/company";
import { dataPlatformEvents } from "./events/dataPlatform";
import { desktopWorkEvents } from "./events/desktopWork";
import { harborLabEvents } from "./events/harborLab";
import { DAY, type SampleEvent } from "./events/sampleEvent";
import { roles } from "./people";

const HOUR = 3_600_000;

type RelationRow = [parent: number, type: RelationType, ...children: number[]];

/**
 * The general read marks skip these numbers. Number 1 then gets a single mark back, for linyue.
 */
const unread = [1, 2, 3, 4, 5, 8, 18, 30, 41, 42];

const relations: RelationRow[] = [
  [8, "GROUPING", 2, 6, 9, 10, 12, 17, 30],
  [9, "SEQUENTIAL", 30],
  [10, "BLOCKED_BY", 15],
  [13, "REFERENCE", 8],
  [14, "TIMELINE", 40],
  [36, "DATA_DEPENDENCY", 20],
];

export function sampleEvents(now: number): Rows {
  const at = (hours: number) => new Date(now + hours * HOUR).toISOString();
  const comments = sampleComments.map(
    ({ event, after, ...written }): Comment => ({
      eventId: eventId(event),
      createdAt: at(hoursOf(event) + after),
      updatedAt: null,
      editedAt: written.id === "cmt013" ? at(hoursOf(event) + after + 0.2) : null,
      userId: null,
      authorAgentId: null,
      parentCommentId: null,
      reaction: null,
      ...written,
    }),
  );

  const complete = (
    organizationId: string,
    projectId: string | null,
    { n, slug, type, ...written }: SampleEvent,
  ): TimelineEvent => {
    const createdAt = at(hoursOf(n));
    // Takes the last match in list order, not by time, so the comments of one event have to be
    // written oldest first. Without a comment, lastActivityAt falls back to createdAt.
    const [lastComment] = comments.filter((comment) => comment.eventId === eventId(n)).slice(-1);
    return completeEvent({
      id: eventId(n),
      organizationId,
      projectId,
      slug,
      platformTypeSlug: type,
      createdAt,
      lastActivityAt: lastComment?.createdAt ?? createdAt,
      ...written,
    });
  };

  const event = [
    ...betaLaunchEvents(at).map((row) => complete("qingyu", "aurora", row)),
    ...desktopWorkEvents(at).map((row) => complete("qingyu", "aurora", row)),
    ...dataPlatformEvents(at).map((row) => complete("qingyu", "tide", row)),
    ...companyEvents(at).map((row) => complete("qingyu", null, row)),
    ...harborLabEvents(at).map((row) => complete("harbor", "pier", row)),
  ];
  const readMark = event
    .filter(({ id }) => !unread.some((n) => eventId(n) === id))
    .flatMap(({ id, organizationId, lastActivityAt }) =>
      Object.keys(roles[organizationId] ?? {}).map((userId) => mark(userId, id, lastActivityAt)),
    );
  // Her own comment was the last thing she saw there.
  readMark.push(mark("linyue", "evt01", at(hoursOf(1) + 1.6)));
  return { event, comment: comments, readMark, relation: relations.flatMap(relationRows) };
}

function mark(userId: string, eventId: string, readAt: string): ReadMark {
  return { id: userId + eventId, userId, eventId, readAt };
}

function relationRows([parent, relationType, ...children]: RelationRow): Relation[] {
  // The place in the row becomes sortOrder: in the first row 2 gets 0 and 30 gets 6, and that 30
  // is pinned. The id leaves out the type, so the same parent and child may be paired just once.
  return children.map((child, sortOrder) => ({
    id: `rel${parent}x${child}`,
    parentEventId: eventId(parent),
    childEventId: eventId(child),
    relationType,
    sortOrder,
    titleOverride: null,
    isPinned: child === 30 && parent === 8,
  }));
}

function eventId(n: number): string {
  return `evt${String(n).padStart(2, "0")}`;
}

/** When an event was published: the first thirty five hours apart, the others nine days. */
function hoursOf(n: number): number {
  // Number 1 lies 4.5 hours back and number 30 lies 149.5. Number 31 lies nine days beyond the 150
  // hour mark.
  return n <= 30 ? 0.5 - 5 * n : -150 - 9 * DAY * (n - 30);
}

import { expect, test } from "vitest";
import type { ServiceRecord } from "../serviceRecords";
import { normalizeDetailResponse } from "./eventDetails";
import {
  type FeedEventSummary,
  normalizeFeedEventSummary,
  normalizePageResponse,
  resolveFeedUnreadChildren,
} from "./feedEvents";

const image = (id: unknown) => ({ id, url: `/api/images/${id}/file` });
const child = (fields: object) => ({
  id: "r1",
  relationType: "GROUPING",
  childEvent: { id: "c1", slug: "c", title: "Child", ...fields },
});

test.each<[string, ServiceRecord, Partial<FeedEventSummary>]>([
  [
    "nothing but an id",
    { id: 7 },
    {
      id: "7",
      title: "",
      bodyPreview: "",
      mediaPreview: undefined,
      projectSlug: null,
      typeColor: null,
      isUnread: undefined,
      publisherInitials: "?",
      publisherHumanName: null,
      publisherVia: false,
      isScheduledCreate: false,
      commentsPersisted: true,
      commentsCount: undefined,
      unreadCommentsCount: undefined,
      parentRelations: [],
    },
  ],
  [
    "records of their own for project and type",
    {
      project: { slug: "alpha", name: "Alpha", accentColor: null },
      projectSlug: "beta",
      projectAccentColor: "#0D9488",
      type: { slug: "task", name: "任务" },
    },
    {
      projectSlug: "alpha",
      projectName: "Alpha",
      projectAccentColor: "#0D9488",
      typeSlug: "task",
      typeName: "任务",
      typeColor: null,
    },
  ],
  [
    "flat fields for project and type",
    { project: null, projectSlug: "beta", platformTypeSlug: "task", typeName: "任务" },
    { projectSlug: "beta", projectName: null, typeSlug: "task", typeName: "任务" },
  ],
  ["both read flags", { isUnread: false, isRead: false }, { isUnread: false }],
  ["an old read flag", { is_read: true }, { isUnread: false }],
  ["an old unread flag", { is_unread: true, isRead: true }, { isUnread: true }],
  ["an old schedule flag", { is_scheduled_create: true }, { isScheduledCreate: true }],
  [
    "counts of null beside counts of their own",
    { commentsCount: null, unreadCommentsCount: null, _count: { comments: 5, unreadComments: 2 } },
    { commentsCount: undefined, unreadCommentsCount: null },
  ],
  [
    "counts in a record of their own",
    { _count: { comments: 5, unreadComments: "3" } },
    { commentsCount: 5, unreadCommentsCount: 3 },
  ],
  [
    "images of which one has no id",
    { mediaPreview: { images: [image("a"), image(1), null, image("b")], total: 1 } },
    {
      mediaPreview: {
        images: [
          { id: "a", url: "/api/images/a/file", alt: "图片预览" },
          { id: "b", url: "/api/images/b/file", alt: "图片预览" },
        ],
        total: 2,
      },
    },
  ],
  [
    "more images than are listed",
    { mediaPreview: { images: [image("a")], total: 7.9 } },
    { mediaPreview: { images: [expect.anything()], total: 7 } },
  ],
  [
    "only a publication time",
    { publishedAt: "2025-03-01T08:00:00.000Z" },
    { createdAt: "2025-03-01T08:00:00.000Z", lastActivityAt: "2025-03-01T08:00:00.000Z" },
  ],
  ["no discussion", { commentsPersisted: false }, { commentsPersisted: false }],
])("a feed row with %s", (_what, row, summary) => {
  expect(normalizeFeedEventSummary(row)).toMatchObject(summary);
});

test.each([
  ["says so itself", { isRead: false, userEventReads: [] }, false],
  [
    "has been read when it last changed",
    { userEventReads: [{ readAt: "2025-03-01T08:00Z" }] },
    true,
  ],
  ["has only been read before", { userEventReads: [{ readAt: "2025-03-01T07:59Z" }] }, false],
  ["has no reads listed", {}, undefined],
  ["has no time", { lastActivityAt: null, userEventReads: [] }, undefined],
])("a child event that %s", (_what, fields, isRead) => {
  const relation = child({ lastActivityAt: "2025-03-01T08:00:00.000Z", ...fields });
  const { parentRelations } = normalizeFeedEventSummary({ parentRelations: [relation] });
  expect(parentRelations[0]?.childEvent.isRead).toBe(isRead);
});

test("a card lists each unread child once, and none that cannot be opened", () => {
  const summary = normalizeFeedEventSummary({
    parentRelations: [
      { ...child({ isRead: false }), titleOverride: " Renamed " },
      { ...child({ isRead: false }), id: "r2" },
      child({ id: "c2", isRead: true }),
      child({ id: "c3" }),
      child({ id: null, isRead: false }),
      child({ id: "c4", isRead: false, title: "" }),
      { id: "r5", childEvent: null },
    ],
  });
  expect(summary.parentRelations).toHaveLength(5);
  expect(resolveFeedUnreadChildren(summary)).toEqual([
    { key: "r1:c1", id: "c1", slug: "c", title: "Renamed" },
  ]);
});

test("a row that is no record costs nothing but itself", () => {
  const reads = [null, { readAt: "2025-03-01T08:00Z" }];
  const relation = child({ lastActivityAt: "2025-03-01T08:00:00.000Z", userEventReads: reads });
  const events = [null, { id: "e1", parentRelations: [null, relation, "r2"] }, 7];
  const page = normalizePageResponse({ events });
  expect(page).toMatchObject({
    events: [{ id: "e1", parentRelations: [{ childEvent: { isRead: true } }] }],
    nextCursor: null,
  });
  // A reply without a list does not say that there are no events.
  expect(() => normalizePageResponse({ error: "busy" })).toThrow();
});

test("an event opened on its own keeps what the service says and fills what it leaves out", () => {
  const { event } = normalizeDetailResponse({
    event: {
      id: "e1",
      bodyPreview: "Short",
      publishedAt: "2025-03-01T08:00:00.000Z",
      importance: "2",
      tags: ["a", 1, null],
      sources: [{ label: "Report" }],
      commentsEnabled: "yes",
      type: { id: "task", slug: "task", isEnabled: true },
      createdBy: { name: "林悦", profile: null },
      relationGroups: [
        { type: "GROUPING", items: [{ slug: "c", isPinned: "yes" }] },
        { type: null, items: [] },
      ],
      revisionCount: "many",
    },
  });
  expect(event).toMatchObject({
    bodyPreview: "Short",
    body: undefined,
    summary: undefined,
    lastActivityAt: null,
    importance: 2,
    tags: ["a"],
    collections: [],
    sources: [{ label: "Report" }],
    commentsEnabled: undefined,
    approvalRecords: [],
    type: { id: "task", slug: "task", name: null, isEnabled: true },
    project: null,
    createdBy: { name: "林悦", email: null, profile: null },
    relationGroups: [
      { type: "GROUPING", items: [{ id: null, slug: "c", title: "", isPinned: false }] },
    ],
    revisionCount: 0,
  });
});

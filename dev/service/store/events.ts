export interface Project {
  id: string;
  organizationId: string;
  name: string;
  slug: string;
  accentColor: string | null;
  description: string | null;
  isArchived: boolean;
  rootFolderId: string;
}

export interface EventType {
  id: string;
  slug: string;
  name: string;
  color: string | null;
  category: string;
  approvalMode: "NONE" | "FEED" | "ENDPOINT" | "BOTH";
  isEnabled: boolean;
}

interface ApprovalRecord {
  id: string;
  action: "APPROVE" | "REJECT" | "REQUEST_CHANGES";
  comment: string | null;
  source: "feed" | "endpoint";
  createdAt: string;
  reviewerLabel: string | null;
}

/** What the feed calls an event: anything the team wants to know about. */
export interface TimelineEvent {
  id: string;
  organizationId: string;
  slug: string | null;
  title: string;
  summary: string | null;
  body: string | null;
  status: "DRAFT" | "REVIEWING" | "PUBLISHED" | "ARCHIVED";
  visibilityScope: "SELF" | "SUBJECTS" | "ORG";
  /** 1 is the most important, 5 the least. */
  importance: number;
  createdAt: string;
  eventDate: string;
  lastActivityAt: string;
  publishedAt: string | null;
  lastUpdatedAt: string;
  deadlineAt: string | null;
  commitmentStatus: "OPEN" | "IN_PROGRESS" | "BLOCKED" | "DONE" | "CANCELLED" | null;
  assigneeUserId: string | null;
  createdById: string | null;
  approvalStatus: "PENDING" | "CHANGES_REQUESTED" | "APPROVED" | "REJECTED" | null;
  approvalTargetId: string | null;
  approvalRecords: ApprovalRecord[];
  projectId: string | null;
  platformTypeSlug: string | null;
  tags: string[];
  collections: string[];
  sources: { label: string; url?: string; isPrimary: boolean }[];
  submittedByLabel: string | null;
  publishedByLabel: string | null;
  /** The agents that published the event. */
  publishingAgentIds: string[];
  isScheduledCreate: boolean;
  commentsPersisted: boolean;
  commentsEnabled: boolean;
  commentsClosed: boolean;
  closedReason: string | null;
  revisionCount: number;
  updates: { title: string; summary: string | null; updateDate: string }[];
}

export type RelationType =
  | "GROUPING"
  | "TIMELINE"
  | "SEQUENTIAL"
  | "DEPENDENCY"
  | "BLOCKING"
  | "BLOCKED_BY"
  | "TRIGGER_AUTO"
  | "TRIGGER_MANUAL"
  | "CONDITIONAL"
  | "OUTPUT_INPUT"
  | "DATA_DEPENDENCY"
  | "REFERENCE"
  | "RELATED";

export interface Relation {
  id: string;
  parentEventId: string;
  childEventId: string;
  relationType: RelationType;
  sortOrder: number;
  titleOverride: string | null;
  isPinned: boolean;
}

export interface ReadMark {
  id: string;
  userId: string;
  eventId: string;
  readAt: string;
}

export interface Comment {
  id: string;
  eventId: string;
  body: string;
  createdAt: string;
  updatedAt: string | null;
  editedAt: string | null;
  userId: string | null;
  authorAgentId: string | null;
  parentCommentId: string | null;
  reaction: "THUMBS" | "PARTY" | "HEART" | null;
}

type NewEvent = Pick<TimelineEvent, "id" | "organizationId" | "title" | "createdAt"> &
  Partial<TimelineEvent>;

/** A published event for the whole organisation, apart from what is said otherwise. */
export function completeEvent(written: NewEvent): TimelineEvent {
  const { createdAt } = written;
  return {
    slug: null,
    summary: null,
    body: null,
    status: "PUBLISHED",
    visibilityScope: "ORG",
    importance: 3,
    eventDate: createdAt,
    lastActivityAt: createdAt,
    publishedAt: createdAt,
    lastUpdatedAt: createdAt,
    deadlineAt: null,
    commitmentStatus: null,
    assigneeUserId: null,
    createdById: null,
    approvalStatus: null,
    approvalTargetId: null,
    approvalRecords: [],
    projectId: null,
    platformTypeSlug: null,
    tags: [],
    collections: [],
    sources: [],
    submittedByLabel: null,
    publishedByLabel: null,
    publishingAgentIds: [],
    isScheduledCreate: false,
    commentsPersisted: true,
    commentsEnabled: true,
    commentsClosed: false,
    closedReason: null,
    revisionCount: 1,
    updates: [],
    ...written,
  };
}

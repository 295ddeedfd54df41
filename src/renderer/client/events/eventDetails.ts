import {
  type FieldsOf,
  flagIfSaid,
  isTrue,
  listReader,
  numberOrNull,
  readFields,
  recordOrNull,
  recordReader,
  recordsOf,
  type ServiceRecord,
  stringArray,
  strOrNull,
  textOf,
} from "../serviceRecords";
import { type FeedEventSummary, normalizeFeedEventSummary } from "./feedEvents";

const normalizeApprovalRecords = listReader({
  id: textOf,
  action: strOrNull,
  comment: strOrNull,
  source: strOrNull,
  createdAt: strOrNull,
  reviewerLabel: strOrNull,
});

/** The events that this one hangs under. */
const normalizeParents = listReader({
  relationId: textOf,
  slug: textOf,
  title: textOf,
  relationType: textOf,
});

/** The steps of progress that people have noted. */
const normalizeUpdates = listReader({ title: textOf, summary: strOrNull, updateDate: strOrNull });

const readRelationGroups = listReader({
  type: textOf,
  items: listReader({
    id: strOrNull,
    slug: textOf,
    title: textOf,
    summary: strOrNull,
    eventDate: strOrNull,
    deadlineAt: strOrNull,
    isPinned: isTrue,
  }),
});

const normalizeRelationGroups = (value: unknown) =>
  readRelationGroups(value).filter(({ type }) => type !== "");

const normalizeProject = recordReader({ slug: textOf, name: textOf, accentColor: strOrNull });

const typeFields = {
  id: strOrNull,
  slug: strOrNull,
  name: strOrNull,
  color: strOrNull,
  category: strOrNull,
  approvalMode: strOrNull,
};

/** Keeps what else the service says of a type. */
function normalizeType(value: unknown) {
  const type = recordOrNull(value);
  return type && { ...type, ...readFields(type, typeFields) };
}

const normalizeUser = recordReader({
  name: strOrNull,
  email: strOrNull,
  profile: recordReader({ displayName: strOrNull }),
});

const detailFields = {
  status: strOrNull,
  visibilityScope: strOrNull,
  eventDate: strOrNull,
  publishedAt: strOrNull,
  lastUpdatedAt: strOrNull,
  lastActivityAt: strOrNull,
  /** 1 is the most important. */
  importance: numberOrNull,
  deadlineAt: strOrNull,
  assigneeUserId: strOrNull,
  commitmentStatus: strOrNull,
  approvalStatus: strOrNull,
  approvalTargetId: strOrNull,
  approvalRecords: normalizeApprovalRecords,
  tags: stringArray,
  collections: stringArray,
  sources: recordsOf,
  parents: normalizeParents,
  updates: normalizeUpdates,
  relationGroups: normalizeRelationGroups,
  project: normalizeProject,
  type: normalizeType,
  platformTypeSlug: strOrNull,
  createdById: strOrNull,
  createdBy: normalizeUser,
  assignee: normalizeUser,
  submittedByLabel: strOrNull,
  publishedByLabel: strOrNull,
  projectId: strOrNull,
};

/** An event opened on its own. */
export interface EventDetail
  extends Omit<FeedEventSummary, "lastActivityAt">,
    FieldsOf<typeof detailFields> {
  /** Missing when the service has not sent one. */
  body?: string;
  summary?: string;
  commentsEnabled?: boolean;
  revisionCount: number;
}

function normalizeEventDetail(event: ServiceRecord): EventDetail {
  return {
    ...normalizeFeedEventSummary(event),
    ...readFields(event, detailFields),
    body: strOrNull(event.body) ?? undefined,
    summary: strOrNull(event.summary) ?? undefined,
    commentsEnabled: flagIfSaid(event.commentsEnabled),
    revisionCount: numberOrNull(event.revisionCount) ?? 0,
  };
}

export function normalizeDetailResponse(reply: { event: ServiceRecord }) {
  return { event: normalizeEventDetail(reply.event) };
}

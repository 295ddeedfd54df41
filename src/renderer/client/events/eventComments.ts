import { DesktopHttpError, type ServiceCredentials } from "../http";
import { fetchApiJson, sendJson } from "../requests";
import { servicePath } from "../servicePaths";
import {
  type FieldsOf,
  isTrue,
  listReader,
  readFields,
  recordsOf,
  type ServiceRecord,
  strOrNull,
  textOf,
} from "../serviceRecords";

const commentFields = {
  id: textOf,
  body: textOf,
  createdAt: textOf,
  /** Set once the comment was changed. */
  editedAt: strOrNull,
  authorLabel: textOf,
  authorAvatarUrl: strOrNull,
  /** The person who has written it; an agent's comment has none. */
  userId: strOrNull,
  authorAgentId: strOrNull,
  isAgentComment: isTrue,
  parentCommentId: strOrNull,
  reaction: strOrNull,
  /** The people whom it names, as they are called now. */
  mentions: (value: unknown) =>
    recordsOf(value).flatMap(({ userId, label }) => {
      if (typeof userId !== "string") return [];
      return { userId, label: typeof label === "string" ? label : userId };
    }),
};

export interface FeedComment extends FieldsOf<typeof commentFields> {
  /** One level: a reply has none of its own. */
  replies: FeedComment[];
}

const REACTIONS = ["THUMBS", "PARTY", "HEART"];

export interface EventDiscussion {
  /** Oldest first. */
  threads: FeedComment[];
  reactions: { reaction: string; entries: { authorLabel: string }[] }[];
  commentsClosed: boolean;
  closedReason: string | null;
}

function runtimeCommentToFeedComment(comment: ServiceRecord): FeedComment {
  const replies = recordsOf(comment.replies).map((reply) => ({
    ...readFields(reply, commentFields),
    replies: [],
  }));
  return { ...readFields(comment, commentFields), replies };
}

const readReactions = listReader({
  reaction: textOf,
  entries: listReader({ authorLabel: textOf }),
});

interface MentionAgent {
  agentId: string;
  label: string;
  avatarUrl: string | null;
}

const failureCodes = { 401: "unauthorized", 403: "forbidden", 409: "conflict" } as const;

function codeOf(status: number) {
  if (status >= 500) return "unavailable";
  return failureCodes[status as keyof typeof failureCodes] ?? "failed";
}

/** Why a comment was not made. Its status is 0 when the service has not answered. */
class RuntimeEventCommentError extends Error {
  override readonly name = "RuntimeEventCommentError";
  readonly status: number;
  readonly code: ReturnType<typeof codeOf>;

  constructor(status: number) {
    const code = codeOf(status);
    super(`Runtime event comment ${code} (${status})`);
    this.status = status;
    this.code = code;
  }
}

const commentsPath = (eventId: string) => servicePath`/v1/events/by-id/${eventId}/comments`;

const commentPath = (eventId: string, commentId: string) =>
  servicePath`/v1/events/by-id/${eventId}/comments/${commentId}`;

export async function listEventComments(
  apiBaseUrl: string,
  eventId: string,
  credentials: ServiceCredentials,
): Promise<EventDiscussion> {
  const reply = await fetchApiJson<ServiceRecord>(apiBaseUrl, commentsPath(eventId), credentials);
  return {
    threads: recordsOf(reply.threads).map(runtimeCommentToFeedComment),
    reactions: readReactions(reply.reactions).filter(({ reaction }) =>
      REACTIONS.includes(reaction),
    ),
    commentsClosed: Boolean(reply.commentsClosed),
    closedReason: strOrNull(reply.closedReason),
  };
}

interface NewComment {
  body: string;
  /** Only for a reply. */
  parentCommentId?: string;
  mentionUserIds: string[];
  mentionAgentIds: string[];
}

export async function createEventComment(
  apiBaseUrl: string,
  eventId: string,
  options: ServiceCredentials & NewComment,
) {
  const { body, parentCommentId, mentionUserIds, mentionAgentIds } = options;
  const comment = { body, parentCommentId, mentionUserIds, mentionAgentIds };
  try {
    return await sendJson<{ comment: { id: string } }>(
      "POST",
      apiBaseUrl,
      commentsPath(eventId),
      options,
      comment,
    );
  } catch (error) {
    throw new RuntimeEventCommentError(error instanceof DesktopHttpError ? error.status : 0);
  }
}

export function patchEventComment(
  apiBaseUrl: string,
  eventId: string,
  commentId: string,
  options: ServiceCredentials & Pick<NewComment, "body" | "mentionUserIds">,
) {
  const { body, mentionUserIds } = options;
  const change = { body, mentionUserIds };
  return sendJson("PATCH", apiBaseUrl, commentPath(eventId, commentId), options, change);
}

export function deleteEventComment(
  apiBaseUrl: string,
  eventId: string,
  commentId: string,
  credentials: ServiceCredentials,
) {
  return sendJson("DELETE", apiBaseUrl, commentPath(eventId, commentId), credentials);
}

/** How far the agent is that a comment has asked: "reading", "calling_tool", "generating", "done". */
export function getEventCommentAgentRunStage(
  apiBaseUrl: string,
  eventId: string,
  commentId: string,
  credentials: ServiceCredentials,
) {
  const path = `${commentPath(eventId, commentId)}/agent-run-stage`;
  return fetchApiJson<{ stage: string }>(apiBaseUrl, path, credentials);
}

export function listEventMentionAgents(
  apiBaseUrl: string,
  eventId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/events/by-id/${eventId}/agents-for-mention`;
  return fetchApiJson<{ agents: MentionAgent[] }>(apiBaseUrl, path, credentials);
}

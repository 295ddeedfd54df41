import { api } from "../requests";
import { failAs, RuntimeError } from "../runtimeErrors";
import { servicePath } from "../servicePaths";
import {
  type FieldsOf,
  ifText,
  isTrue,
  listReader,
  readFields,
  readRows,
  recordsIfAny,
  recordsOf,
  replyRecord,
  type ServiceRecord,
  strOrNull,
  textOf,
} from "../serviceRecords";

const commentFields = {
  id: textOf,
  body: textOf,
  createdAt: textOf,
  updatedAt: strOrNull,
  /** Set once the comment was changed. */
  editedAt: strOrNull,
  authorLabel: textOf,
  authorAvatarUrl: strOrNull,
  authorInitials: strOrNull,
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
      return { userId, label: ifText(label) ?? userId };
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

const mentionAgentFields = { agentId: textOf, label: textOf, avatarUrl: strOrNull };

/** Why a comment was not made. */
class RuntimeEventCommentError extends RuntimeError {
  override readonly name = "RuntimeEventCommentError";

  constructor(status: number) {
    super("event comment", status);
  }
}

const commentsPath = (eventId: string) => servicePath`/v1/events/by-id/${eventId}/comments`;

const commentPath = (eventId: string, commentId: string) =>
  servicePath`/v1/events/by-id/${eventId}/comments/${commentId}`;

export async function listEventComments(eventId: string): Promise<EventDiscussion> {
  const reply = replyRecord(await api.get(commentsPath(eventId)));
  return {
    threads: recordsIfAny(reply, "threads").map(runtimeCommentToFeedComment),
    reactions: readReactions(reply.reactions).filter(({ reaction }) =>
      REACTIONS.includes(reaction),
    ),
    commentsClosed: Boolean(reply.commentsClosed),
    closedReason: strOrNull(reply.closedReason),
  };
}

/** All comments of a discussion, each before its replies. */
export const commentsOf = ({ threads }: EventDiscussion) =>
  threads.flatMap((thread) => [thread, ...thread.replies]);

interface NewComment {
  body: string;
  /** One of `REACTIONS`. */
  reaction?: string;
  /** Only for a reply. */
  parentCommentId?: string;
  mentionUserIds: string[];
  mentionAgentIds: string[];
}

export function createEventComment(eventId: string, comment: NewComment) {
  const order = api.post<{ comment: { id: string } }>(commentsPath(eventId), comment);
  return failAs(RuntimeEventCommentError, order);
}

export function patchEventComment(
  eventId: string,
  commentId: string,
  change: Pick<NewComment, "body" | "mentionUserIds">,
) {
  return api.patch(commentPath(eventId, commentId), change);
}

export function deleteEventComment(eventId: string, commentId: string) {
  return api.delete(commentPath(eventId, commentId));
}

/** How far the agent is that a comment has asked: "reading", "calling_tool", "generating", "done". */
export function getEventCommentAgentRunStage(eventId: string, commentId: string) {
  const path = `${commentPath(eventId, commentId)}/agent-run-stage`;
  return api.get<{ stage: string }>(path);
}

export async function listEventMentionAgents(eventId: string) {
  const path = servicePath`/v1/events/by-id/${eventId}/agents-for-mention`;
  return readRows(await api.get(path), "agents", mentionAgentFields);
}

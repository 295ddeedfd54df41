import { notify } from "./notices";
import { markRead } from "./readMarks";
import { commentsOf } from "./replies/events";
import { labelOf } from "./replies/people";
import type { Comment, TimelineEvent } from "./store/events";
import { newId, select, store, timeOfChange } from "./store/store";

type NewComment = Partial<Comment> & { body: string; mentionUserIds?: string[] };

/** Adds a comment and tells the people whom it names or answers. */
export function addComment(
  event: TimelineEvent,
  { mentionUserIds = [], ...written }: NewComment,
): Comment {
  const comment: Comment = {
    id: newId("cmt"),
    eventId: event.id,
    createdAt: timeOfChange(),
    updatedAt: null,
    editedAt: null,
    userId: null,
    authorAgentId: null,
    parentCommentId: null,
    reaction: null,
    ...written,
  };
  store.comment.set(comment.id, comment);
  event.lastActivityAt = comment.createdAt;
  if (comment.userId) markRead(event.id, comment.userId);

  const { label: author } = authorOf(comment);
  const tell = (userId: string, type: string, summary: string) => {
    if (userId === comment.userId) return;
    notify({
      organizationId: event.organizationId,
      userId,
      type,
      href: "/feed",
      actorLabel: author,
      summary,
      eventId: event.id,
    });
  };
  for (const userId of mentionUserIds) {
    tell(userId, "MENTION", `${author}在《${event.title}》中提到了你`);
  }
  const answered = store.comment.get(comment.parentCommentId ?? "")?.userId;
  if (answered && !mentionUserIds.includes(answered)) {
    tell(answered, "REPLY", `${author}回复了你在《${event.title}》中的评论`);
  }
  return comment;
}

/** Takes its answers along, and theirs. */
export function removeComment({ id }: Comment): void {
  store.comment.delete(id);
  for (const answer of select(store.comment, ({ parentCommentId }) => parentCommentId === id)) {
    removeComment(answer);
  }
}

/** The discussion with the oldest first; answers to answers join the thread they are in. */
export function threadsOf(eventId: string) {
  const comments = commentsOf(eventId).sort((one, other) =>
    one.createdAt < other.createdAt ? -1 : 1,
  );
  return comments
    .filter((comment) => !comment.parentCommentId)
    .map((root) => ({
      ...commentReply(root),
      replies: comments
        .filter((comment) => comment !== root && rootOf(comment) === root)
        .map(commentReply),
    }));
}

function rootOf(comment: Comment): Comment {
  const parent = store.comment.get(comment.parentCommentId ?? "");
  return parent ? rootOf(parent) : comment;
}

export function commentReply(comment: Comment) {
  const { label, avatarUrl } = authorOf(comment);
  const mentions = comment.body.matchAll(/@\[([^\]]+)\]\(user:(\w+)\)/g);
  return {
    ...comment,
    authorLabel: label,
    authorAvatarUrl: avatarUrl,
    authorInitials: label.charAt(0),
    isAgentComment: comment.authorAgentId !== null,
    mentions: [...mentions].map(([, name, userId]) => ({ userId, label: name })),
    replies: [] as object[],
  };
}

function authorOf({ userId, authorAgentId }: Comment) {
  const agent = store.agent.get(authorAgentId ?? "");
  if (agent) return { label: agent.name, avatarUrl: agent.avatarUrl };
  const user = store.user.get(userId ?? "");
  return { label: user ? labelOf(user) : "", avatarUrl: user?.avatarUrl ?? null };
}

import { answerAsAgent, stageOfAnswer } from "../agent/commentAnswer";
import { type Base, bodyOf, type Call, refusal } from "../call";
import { addComment, commentReply, removeComment, threadsOf } from "../comments";
import { usableAgents } from "../replies/agents";
import { labelOf } from "../replies/people";
import type { Comment } from "../store/events";
import { select, store, timeOfChange } from "../store/store";
import { addressOf, keepUpload } from "../uploads";
import { eventOf } from "./events";

interface NewComment {
  body: string;
  parentCommentId: string | null;
  mentionUserIds: string[];
  mentionAgentIds: string[];
  reaction: Comment["reaction"];
}

export function serveDiscussion(runtime: Base, web: Base): void {
  const comments = "/v1/events/by-id/:id/comments";

  runtime.get(comments, (call) => {
    const { id, commentsClosed, closedReason } = eventOf(call);
    return call.json({
      threads: threadsOf(id),
      reactions: reactionsTo(id),
      commentsClosed,
      closedReason,
    });
  });

  runtime.post(comments, async (call) => {
    const event = eventOf(call);
    const asked = await bodyOf<NewComment>(call);
    if (event.commentsClosed) throw refusal(409, event.closedReason ?? "讨论已关闭");
    if (!event.commentsEnabled) throw refusal(403, "这条动态不能评论");
    if (!asked.body?.trim() && !asked.reaction) throw refusal(400, "评论不能为空");
    const answered = asked.parentCommentId ?? null;
    if (answered && !store.comment.has(answered)) throw refusal(404, "评论不存在");
    const comment = addComment(event, {
      body: asked.body ?? "",
      userId: call.get("user").id,
      parentCommentId: answered,
      reaction: asked.reaction ?? null,
      mentionUserIds: asked.mentionUserIds,
    });
    const agent = store.agent.get(asked.mentionAgentIds?.[0] ?? "");
    if (agent) answerAsAgent(agent, event, comment);
    return call.json({ comment: commentReply(comment) });
  });

  runtime.patch(`${comments}/:commentId`, async (call) => {
    const comment = ownCommentOf(call);
    const { body } = await bodyOf<NewComment>(call);
    if (!body?.trim()) throw refusal(400, "评论不能为空");
    comment.body = body;
    comment.editedAt = comment.updatedAt = timeOfChange();
    return call.json({});
  });

  runtime.delete(`${comments}/:commentId`, (call) => {
    removeComment(ownCommentOf(call));
    return call.json({});
  });

  runtime.get(`${comments}/:commentId/agent-run-stage`, (call) => {
    eventOf(call);
    return call.json({ stage: stageOfAnswer(call.req.param("commentId")) });
  });

  runtime.get("/v1/events/by-id/:id/agents-for-mention", (call) => {
    eventOf(call);
    const agents = usableAgents(call).filter((agent) => agent.kind === "AGENT");
    return call.json({
      agents: agents.map(({ id, name, avatarUrl }) => ({ agentId: id, label: name, avatarUrl })),
    });
  });

  web.post("/api/events/:id/comment-images", async (call) => {
    eventOf(call);
    const file = await keepUpload(call, "chatAttachment", "images");
    return call.json({ image: { url: addressOf(file) } });
  });
}

function reactionsTo(eventId: string) {
  const entries = new Map<string, { authorLabel: string }[]>();
  for (const { reaction, userId } of select(store.comment, (row) => row.eventId === eventId)) {
    const author = store.user.get(userId ?? "");
    if (!reaction || !author) continue;
    entries.set(reaction, [...(entries.get(reaction) ?? []), { authorLabel: labelOf(author) }]);
  }
  return [...entries].map(([reaction, people]) => ({ reaction, entries: people }));
}

/** The comment, for its author and for those who look after the organisation. */
function ownCommentOf(call: Call): Comment {
  const comment = store.comment.get(call.req.param("commentId") ?? "");
  if (!comment || comment.eventId !== eventOf(call).id) throw refusal(404, "评论不存在");
  const mayChange =
    comment.userId === call.get("user").id || ["OWNER", "ADMIN"].includes(call.get("role"));
  if (!mayChange) throw refusal(403, "不能修改别人的评论");
  return comment;
}

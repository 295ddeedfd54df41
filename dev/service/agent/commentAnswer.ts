import { addMessage, createSession } from "../chatSessions";
import { addComment } from "../comments";
import { later } from "../lifetime";
import type { Agent } from "../store/agents";
import type { Comment, TimelineEvent } from "../store/events";
import { store } from "../store/store";

const STAGE_MS = 2000;
const stages = ["reading", "calling_tool", "generating"] as const;

/** When agents began to answer, by the comment that asked. */
const startedAt = new Map<string, number>();

export function stageOfAnswer(commentId: string): (typeof stages)[number] | "done" {
  const elapsed = Date.now() - (startedAt.get(commentId) ?? 0);
  return stages[Math.floor(elapsed / STAGE_MS)] ?? "done";
}

/** The agent takes its time, then answers in the same thread and offers to go on in a chat. */
export function answerAsAgent(agent: Agent, event: TimelineEvent, question: Comment): void {
  startedAt.set(question.id, Date.now());
  later(stages.length * STAGE_MS, () => {
    if (!store.comment.has(question.id)) return;
    const reader = event.summary ?? "正文没有摘要，要点都在第一段。";
    const answer = `已查看《${event.title}》，结论如下：${reader}`;
    const session = createSession({
      organizationId: event.organizationId,
      userId: question.userId ?? "",
      agentId: agent.id,
      title: event.title.slice(0, 30),
    });
    addMessage(session.id, { role: "user", content: question.body });
    addMessage(session.id, { role: "assistant", parts: [{ type: "text", text: answer }] });
    addComment(event, {
      authorAgentId: agent.id,
      parentCommentId: question.id,
      body: `${answer}\n\n[继续对话 →](/agent?session=${session.id})`,
    });
  });
}

import { useEffect, useEffectEvent, useState } from "react";
import {
  type FeedComment,
  getEventCommentAgentRunStage,
  listEventComments,
} from "@/renderer/client/events/eventComments";
import { feedMarkdownPreview } from "@/renderer/client/events/eventPreview";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import { say } from "@/renderer/kit/spoken";
import { splitAgentContinueChat } from "../body/continueChat";

const ASK_EVERY_MS = 2000;
const WAIT_MS = 30 * ASK_EVERY_MS;

/** A comment that has asked agents. */
interface Question {
  commentId: string;
  agentIds: string[];
  askedAt: number;
}

/** By event: the last question in each discussion that has no answer yet. */
const questions = createOwnedStore<Readonly<Record<string, Question>>>(() => ({}));

const isOver = ({ askedAt }: Question) => Date.now() - askedAt > WAIT_MS;

export function awaitAnswer(eventId: string, commentId: string, agentIds: string[]) {
  questions.set((all) => ({ ...all, [eventId]: { commentId, agentIds, askedAt: Date.now() } }));
}

function stopWaiting(eventId: string, question: Question) {
  questions.set((all) => {
    const { [eventId]: waiting, ...others } = all;
    return waiting === question ? others : all;
  });
}

export function awaitsAnswer(eventId: string) {
  const question = questions.get()[eventId];
  return question !== undefined && !isOver(question);
}

/** Changes when an agent is asked in the discussion, and when its answer has come. */
export const useAwaitsAnswer = (eventId: string | undefined) =>
  questions.use((all) => eventId !== undefined && all[eventId] !== undefined);

/** An agent answers the comment itself or, when that is a reply, the thread in which it stands. */
export function findAnswer(
  threads: FeedComment[],
  { commentId, agentIds }: Pick<Question, "commentId" | "agentIds">,
) {
  const answers = threads.flatMap((root) => {
    const thread = [root, ...root.replies];
    const question = thread.find(({ id }) => id === commentId);
    const isLater = ({ createdAt }: FeedComment) =>
      question !== undefined && Date.parse(createdAt) > Date.parse(question.createdAt);
    return thread.filter(
      (comment) =>
        comment.isAgentComment &&
        (comment.parentCommentId === commentId ||
          (isLater(comment) && agentIds.includes(comment.authorAgentId ?? ""))),
    );
  });
  return answers[0];
}

/** Follows the question that waits for an answer; `onAnswer` brings the answer to the screen. */
export function useAwaitedAnswer(
  eventId: string,
  threads: FeedComment[],
  onAnswer: () => Promise<void>,
) {
  const latest = questions.use((all) => all[eventId]);
  // Another load may have brought the answer.
  const answer = latest && findAnswer(threads, latest);
  const question = answer ? undefined : latest;
  const [stage, setStage] = useState<string>();

  const sayAnswer = useEffectEvent(() => {
    if (!answer) return;
    const { body } = splitAgentContinueChat(answer.body);
    say(`${answer.authorLabel}\n${feedMarkdownPreview(body)}`);
  });
  const answerId = answer?.id;
  useEffect(() => {
    if (answerId) sayAnswer();
  }, [answerId]);

  useEffect(() => {
    if (!question) return;
    const gone = new AbortController();
    let isAsking = false;

    async function ask(question: Question) {
      const { commentId } = question;
      getEventCommentAgentRunStage(eventId, commentId).then(
        ({ stage }) => gone.signal.aborted || setStage(stage),
        () => {},
      );
      const { threads } = await listEventComments(eventId);
      if (gone.signal.aborted || !findAnswer(threads, question)) return;
      await onAnswer();
      stopWaiting(eventId, question);
    }

    const timer = setInterval(() => {
      if (isOver(question)) return stopWaiting(eventId, question);
      if (isAsking) return;
      isAsking = true;
      // A question that fails is asked again.
      ask(question)
        .catch(() => {})
        .finally(() => {
          isAsking = false;
        });
    }, ASK_EVERY_MS);
    return () => {
      gone.abort();
      clearInterval(timer);
      setStage(undefined);
    };
  }, [eventId, question, onAnswer]);

  return question && { commentId: question.commentId, stage };
}

import { expect, test } from "vitest";
import type { FeedComment } from "@/renderer/client/events/eventComments";
import { findAnswer } from "./awaitedAnswers";

const comment = (id: string, minute: number, fields: Partial<FeedComment> = {}) =>
  ({
    id,
    createdAt: `2025-03-01T08:0${minute}:00Z`,
    replies: [],
    ...fields,
  }) as unknown as FeedComment;
const answer = (minute: number, parentCommentId: string, authorAgentId = "scout") =>
  comment(`answer${minute}`, minute, { isAgentComment: true, authorAgentId, parentCommentId });

/** A thread in which the third comment asks Scout. */
const thread = (...answers: FeedComment[]) => [
  comment("root", 1, { replies: [comment("reply", 2), comment("question", 3), ...answers] }),
];

test.each([
  ["nothing yet", thread(), false],
  ["an answer to the question", thread(answer(4, "question", "other")), true],
  ["an answer under the root comment", thread(answer(4, "root")), true],
  ["what the agent has said before", thread(answer(2, "root")), false],
  ["what another agent says", thread(answer(4, "root", "other")), false],
  ["what the agent says elsewhere", [...thread(), answer(4, "")], false],
])("%s ends the waiting or not", (_what, threads, isOver) => {
  const answer = findAnswer(threads, { commentId: "question", agentIds: ["scout"] });
  expect(answer !== undefined).toBe(isOver);
});

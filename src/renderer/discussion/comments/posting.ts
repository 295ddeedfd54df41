import { createEventComment, type FeedComment } from "@/renderer/client/events/eventComments";
import { carryOut, outcomeOf } from "@/renderer/client/orders";
import { madeRecord } from "@/renderer/client/serviceRecords";
import { currentMember } from "@/renderer/client/session/memberScope";
import { encodeTypedMentions, extractMentionIds, type Mention } from "../mentions/tokens";
import { awaitAnswer } from "./awaitedAnswers";
import { bodyOf, followWriting, readWriting, type SentComment, writtenIn } from "./writings";

/** An order may still arrive when its connection has long broken, but no later than this. */
const LATEST_ARRIVAL_MS = 5000;

/** An agent that the comment names answers it. */
function awaitAgents(eventId: string, commentId: string, body: string) {
  const agentIds = extractMentionIds(body, "agent");
  if (agentIds.length > 0) awaitAnswer(eventId, commentId, agentIds);
}

const giveBack = (field: ReturnType<typeof followWriting>, { body, replyTo }: SentComment) =>
  field.giveBack({ ...writtenIn(body), replyTo });

/**
 * Posts what stands in the field, which is free for the next comment at once. When nobody answers, the
 * comment stays apart until `settleSent` knows more: whoever wrote on in its text would post it twice.
 * The `earlier` comments are missing where they can't be loaded.
 */
export async function postComment(
  eventId: string,
  earlier: readonly FeedComment[] | undefined,
  people: readonly Mention[],
) {
  const { text, images, replyTo } = readWriting(eventId);
  const body = bodyOf({ text: encodeTypedMentions(text, people), images });
  // The service refuses a reply to a comment that is gone.
  const isGone = earlier?.every(({ id }) => id !== replyTo);
  const comment = {
    body,
    parentCommentId: (!isGone && replyTo) || undefined,
    mentionUserIds: extractMentionIds(body, "user"),
    mentionAgentIds: extractMentionIds(body, "agent"),
  };
  const field = followWriting(eventId);
  const sent = { body, replyTo, earlier: earlier?.map(({ id }) => id) ?? [], sentAt: Date.now() };
  const settle = () => field.change({ sent: null });
  field.change({ text: "", images: [], replyTo: null, sent });
  try {
    const { id } = await carryOut(async () =>
      madeRecord((await createEventComment(eventId, comment)).comment),
    );
    settle();
    awaitAgents(eventId, id, body);
  } catch (error) {
    const outcome = outcomeOf(error);
    if (outcome === "unknown") return field.change({ sent: { ...sent, sentAt: Date.now() } });
    settle();
    if (outcome === "failed") giveBack(field, sent);
    throw error;
  }
}

/**
 * Learns from the comments, as they were `askedAt`, what has become of the one that was sent. Answers
 * whether it has come to nothing; its words are back in the field then.
 */
export function settleSent(eventId: string, comments: readonly FeedComment[], askedAt: number) {
  const { sent } = readWriting(eventId);
  if (!sent) return false;
  const made = comments.find(
    ({ id, body, userId }) =>
      body === sent.body && userId === currentMember()?.personId && !sent.earlier.includes(id),
  );
  if (!made && askedAt < sent.sentAt + LATEST_ARRIVAL_MS) return false;
  const field = followWriting(eventId);
  field.change({ sent: null });
  if (made) awaitAgents(eventId, made.id, made.body);
  else giveBack(field, sent);
  return !made;
}

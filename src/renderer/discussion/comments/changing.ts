import {
  commentsOf,
  deleteEventComment,
  type FeedComment,
  listEventComments,
  patchEventComment,
} from "@/renderer/client/events/eventComments";
import { mergeTexts } from "@/renderer/client/mergedText";
import { carryOut, outcomeOf } from "@/renderer/client/orders";
import { readNow } from "@/renderer/client/patience";
import { beginningOf, withSave } from "@/renderer/client/unansweredSaves";
import { encodeTypedMentions, extractMentionIds, type Mention } from "../mentions/tokens";
import {
  beginChange,
  bodyOf,
  changeKey,
  endWriting,
  followWriting,
  isUnchanged,
  listChanges,
  readWriting,
  writtenIn,
} from "./writings";

/** Ends a change with its `order`, unless more has been written meanwhile. */
async function endWith(key: string, order: () => Promise<unknown>) {
  const { read, end } = followWriting(key);
  const { text, images } = readWriting(key);
  const settle = () => read()?.text === text && read()?.images === images && end();
  try {
    await order();
    settle();
  } catch (error) {
    if (outcomeOf(error) === "done") settle();
    throw error;
  }
}

/**
 * Saves what was changed in a comment, and answers what it says now. What others have written into it
 * since stays.
 */
export async function changeComment(
  eventId: string,
  commentId: string,
  members: readonly Mention[],
) {
  const key = changeKey(eventId, commentId);
  const { unchanged, unanswered, ...writing } = readWriting(key);
  const encode = (text: string) => encodeTypedMentions(text, members);
  const written = bodyOf(writing);
  let body = encode(written);
  await endWith(key, async () => {
    const comments = commentsOf(await readNow(() => listEventComments(eventId)));
    const now = comments.find(({ id }) => id === commentId)?.body;
    if (now !== undefined && unchanged !== null) {
      const saves = unanswered.map((save) => ({ ...save, written: encode(save.written) }));
      body = mergeTexts(beginningOf(unchanged, now, saves), body, writtenIn(now).unchanged);
    }
    followWriting(key).change({ unanswered: withSave(unanswered, { written, stored: body }) });
    const change = { body, mentionUserIds: extractMentionIds(body, "user") };
    const patch = () => patchEventComment(eventId, commentId, change);
    await carryOut(patch, patch);
  });
  return body;
}

export const removeComment = (eventId: string, commentId: string) =>
  endWith(changeKey(eventId, commentId), () => deleteEventComment(eventId, commentId));

/**
 * Brings what is being changed in line with the comments as they are by now. What is written into one that
 * is gone goes on as part of a new one. Answers whether a change was made although nobody had said so.
 */
export function followComments(eventId: string, comments: readonly FeedComment[]) {
  let isAnyMade = false;
  for (const key of listChanges(eventId)) {
    const writing = readWriting(key);
    const comment = comments.find(({ id }) => key === changeKey(eventId, id));
    const isMade = writing.unanswered.some(
      ({ written, stored }) => written === bodyOf(writing) && stored === comment?.body,
    );
    isAnyMade ||= isMade;
    if (!comment && !isUnchanged(writing)) followWriting(eventId).giveBack(writing);
    if (!comment || isMade) endWriting(key);
    else if (isUnchanged(writing)) beginChange(key, comment.body);
  }
  return isAnyMade;
}

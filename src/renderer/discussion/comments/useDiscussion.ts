import { createContext, useEffect, useRef } from "react";
import {
  createEventComment,
  deleteEventComment,
  type EventDiscussion,
  type FeedComment,
  listEventComments,
  patchEventComment,
} from "@/renderer/client/events/eventComments";
import { useLoaded } from "@/renderer/client/loading";
import { carryOut, makeOnce, readNow, UnknownOutcome } from "@/renderer/client/orders";
import { madeRecord } from "@/renderer/client/serviceRecords";
import { stageOf } from "@/renderer/client/session/calls";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { confirm } from "@/renderer/kit/questions";
import type { CandidateLists } from "../mentions/candidates";
import { encodeTypedMentions, extractMentionIds } from "../mentions/tokens";
import { awaitAnswer, useAwaitedAnswer } from "./awaitedAnswers";
import { followProgress, useProgress } from "./progress";
import {
  bodyOf,
  changeKey,
  changeOf,
  followComments,
  followWriting,
  isBlank,
  isMadeOf,
  readWriting,
  sentKey,
} from "./writings";

interface LoadedDiscussion extends EventDiscussion {
  /** The present from which the ages of its comments are told. */
  loadedAt: number;
}

const commentsOf = ({ threads }: EventDiscussion) =>
  threads.flatMap((thread) => [thread, ...thread.replies]);

function withBody(discussion: LoadedDiscussion, commentId: string, body: string) {
  const change = <Comment extends FeedComment>(comment: Comment) =>
    comment.id === commentId ? { ...comment, body } : comment;
  const threads = discussion.threads.map((thread) => ({
    ...change(thread),
    replies: thread.replies.map(change),
  }));
  return { ...discussion, threads };
}

const listComments = async (eventId: string) => commentsOf(await listEventComments(eventId));

/** An order that fails so has been carried out, but whoever gave it has left. */
const isDone = (error: unknown) => stageOf(error) === "done";

/** Ends a change with its `order`, unless more has been written meanwhile. */
async function carryOutChange(key: string, order: () => Promise<unknown>) {
  const { read, end } = followWriting(key);
  const ordered = read();
  const settle = () => read() === ordered && end();
  try {
    await order();
    settle();
  } catch (error) {
    if (isDone(error)) settle();
    throw error;
  }
}

type Texts = ReturnType<typeof getTimelineUiMessages>;

/** What fails says so in the one line for errors; everything else shows with the next load. */
async function save(eventId: string, { sendFailed }: Texts, order: () => Promise<unknown>) {
  const { read, tell } = followProgress(eventId);
  if (read().saving) return;
  const member = memberSignal();
  tell({ saving: true, error: null });
  try {
    await order();
    tell({ saving: false });
  } catch (error) {
    const reason = error instanceof UnknownOutcome ? error.message : sendFailed;
    tell({ saving: false, error: member.aborted ? null : reason });
  }
}

export async function removeComment(eventId: string, commentId: string, text: Texts) {
  if (!(await confirm(text.confirmDeleteComment, { destructive: true }))) return;
  await save(eventId, text, () =>
    carryOutChange(changeKey(eventId, commentId), () => deleteEventComment(eventId, commentId)),
  );
}

export type Discussion = ReturnType<typeof useDiscussion>;

/** For what stands in a row, which is not drawn anew with the discussion around. */
export const DiscussionContext = createContext<Discussion | null>(null);

/** The discussion of one event, loaded once it is `needed`, and all that can be done in it. */
export function useDiscussion(
  eventId: string,
  needed: boolean,
  { members, agents }: CandidateLists,
  version?: string,
) {
  const text = getTimelineUiMessages(useLocale().locale);
  async function load(): Promise<LoadedDiscussion> {
    const discussion = await listEventComments(eventId);
    return { ...discussion, loadedAt: Date.now() };
  }
  const loaded = useLoaded(needed ? eventId : null, load, version);
  const { value, reload } = loaded;
  const awaited = useAwaitedAnswer(eventId, value?.threads ?? [], reload);
  const { saving, error } = useProgress(eventId);

  useEffect(() => {
    const { saving } = followProgress(eventId).read();
    if (value && !saving) followComments(eventId, commentsOf(value));
  }, [eventId, value]);

  // The order may have been given on another screen.
  const wasSaving = useRef(saving);
  useEffect(() => {
    if (needed && wasSaving.current && !saving) void reload();
    wasSaving.current = saving;
  }, [needed, saving, reload]);

  // Whoever comes back later finds what is unsent, and no old complaint.
  useEffect(() => {
    const { read, tell } = followProgress(eventId);
    return () => {
      if (read().error) tell({ error: null });
    };
  }, [eventId]);

  async function send() {
    const written = readWriting(eventId);
    if (isBlank(written) || written.uploads.length > 0) return;
    const people = [...members, ...agents];
    const writing = { ...written, text: encodeTypedMentions(written.text, people) };
    const body = bodyOf(writing);
    const mentionAgentIds = extractMentionIds(body, "agent");
    await save(eventId, text, async () => {
      const parentCommentId = writing.replyTo ?? undefined;
      const mentionUserIds = extractMentionIds(body, "user");
      const comment = { body, parentCommentId, mentionUserIds, mentionAgentIds };
      const known = value && commentsOf(value);
      const making = {
        what: `comment on ${eventId} ${JSON.stringify(comment)}`,
        make: async () => madeRecord((await createEventComment(eventId, comment)).comment),
        list: () => listComments(eventId),
        known,
        isIt: isMadeOf(body),
      };
      const { end, giveBack } = followWriting(eventId);
      const sent = followWriting(sentKey(eventId));
      const ordered = { ...writing, earlier: known?.map(({ id }) => id) };
      // Its field is free for the next comment.
      sent.change(ordered);
      end();
      try {
        const made = await makeOnce(making);
        if (mentionAgentIds.length > 0) awaitAnswer(eventId, made.id, mentionAgentIds);
      } catch (error) {
        if (!isDone(error)) giveBack(ordered);
        throw error;
      } finally {
        sent.end();
      }
    });
  }

  async function saveChange(commentId: string) {
    const key = changeKey(eventId, commentId);
    const writing = readWriting(key);
    const written = encodeTypedMentions(bodyOf(writing), members);
    if (!written) return;
    const order = async () => {
      const comments = await readNow(() => listComments(eventId), []);
      const now = comments.find(({ id }) => id === commentId);
      const body = now ? changeOf(written, writing, now.body) : written;
      const change = { body, mentionUserIds: extractMentionIds(body, "user") };
      const patch = () => patchEventComment(eventId, commentId, change);
      await carryOut(patch, patch);
      // The next change goes on from this text, also when the comments don't load anew.
      loaded.put((discussion) => withBody(discussion, commentId, body));
    };
    await save(eventId, text, () => carryOutChange(key, order));
  }

  return {
    eventId,
    loaded,
    awaited,
    error,
    setError: (error: string | null) => followProgress(eventId).tell({ error }),
    saving,
    send,
    saveChange,
  };
}

import { createContext, useEffect, useRef } from "react";
import {
  commentsOf,
  type EventDiscussion,
  type FeedComment,
  listEventComments,
} from "@/renderer/client/events/eventComments";
import { useFollowed, useLoaded } from "@/renderer/client/loading";
import { unlessRefused } from "@/renderer/client/patience";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { confirm } from "@/renderer/kit/questions";
import type { CandidateLists } from "../mentions/candidates";
import { useAwaitedAnswer } from "./awaitedAnswers";
import { changeComment, followComments, removeComment } from "./changing";
import { postComment, settleSent } from "./posting";
import { followProgress, giveOrder, useProgress } from "./progress";
import { changeKey, isBlank, readWriting, useWriting } from "./writings";

interface LoadedDiscussion extends EventDiscussion {
  askedAt: number;
  /** The present from which the ages of its comments are told. */
  loadedAt: number;
}

function withBody(discussion: LoadedDiscussion, commentId: string, body: string) {
  const change = <Comment extends FeedComment>(comment: Comment) =>
    comment.id === commentId ? { ...comment, body } : comment;
  const threads = discussion.threads.map((thread) => ({
    ...change(thread),
    replies: thread.replies.map(change),
  }));
  return { ...discussion, threads };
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
    const askedAt = Date.now();
    const discussion = await listEventComments(eventId);
    return { ...discussion, askedAt, loadedAt: Date.now() };
  }
  const loaded = useLoaded(needed ? eventId : null, load, version);
  const { value, reload } = loaded;
  const awaited = useAwaitedAnswer(eventId, value?.threads ?? [], reload);
  const { saving, error } = useProgress(eventId);
  const isSent = useWriting(eventId, ({ sent }) => sent !== null);
  /** The next comment waits until it is known what has become of one whose answer was lost. */
  const isLookingForSent = isSent && !saving;
  useFollowed(loaded, isLookingForSent);

  useEffect(() => {
    const { read, tell } = followProgress(eventId);
    if (!value || read().saving) return;
    const comments = commentsOf(value);
    const isLost = settleSent(eventId, comments, value.askedAt);
    if (followComments(eventId, comments)) tell({ error: null });
    if (isLost) tell({ error: text.sendFailed });
  }, [eventId, value, text]);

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

  /** What fails says so; everything else shows with the next load. */
  const give = (order: () => Promise<unknown>) => giveOrder(eventId, text.sendFailed, order);

  async function send() {
    const { uploads, sent, ...written } = readWriting(eventId);
    if (isBlank(written) || uploads.length > 0 || sent) return;
    await give(async () => {
      const before = value ?? (await unlessRefused(listEventComments(eventId)));
      await postComment(eventId, before && commentsOf(before), [...members, ...agents]);
    });
  }

  async function saveChange(commentId: string) {
    if (isBlank(readWriting(changeKey(eventId, commentId)))) return;
    await give(async () => {
      const body = await changeComment(eventId, commentId, members);
      // The next change goes on from this text, also when the comments don't load anew.
      loaded.put((discussion) => withBody(discussion, commentId, body));
    });
  }

  async function remove(commentId: string) {
    if (!(await confirm(text.confirmDeleteComment, { destructive: true }))) return;
    await give(() => removeComment(eventId, commentId));
  }

  return {
    eventId,
    loaded,
    awaited,
    error,
    setError: (error: string | null) => followProgress(eventId).tell({ error }),
    saving,
    isLookingForSent,
    send,
    saveChange,
    remove,
  };
}

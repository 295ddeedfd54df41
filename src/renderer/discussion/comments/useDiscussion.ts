import { useEffect, useRef } from "react";
import { zavikConfig } from "@/renderer/client/config";
import {
  createEventComment,
  deleteEventComment,
  type EventDiscussion,
  type FeedComment,
  listEventComments,
  patchEventComment,
} from "@/renderer/client/events/eventComments";
import type { ServiceCredentials } from "@/renderer/client/http";
import { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { currentMember, memberSignal } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { confirm } from "@/renderer/kit/questions";
import { composeCommentBody } from "../body/hostedImages";
import type { CandidateLists } from "../mentions/candidates";
import { encodeTypedMentions, extractMentionIds } from "../mentions/tokens";
import { awaitAnswer, useAwaitedAnswer } from "./awaitedAnswers";
import { followProgress, useProgress } from "./progress";
import {
  changeKey,
  followWriting,
  isBlank,
  keepLostChanges,
  readWriting,
  type Writing,
} from "./writings";

const { apiBaseUrl } = zavikConfig;

interface LoadedDiscussion extends EventDiscussion {
  /** The present from which the ages of its comments are told. */
  loadedAt: number;
}

const commentsOf = ({ threads }: EventDiscussion) =>
  threads.flatMap((thread) => [thread, ...thread.replies]);

interface Order<Result> {
  send(credentials: ServiceCredentials): Promise<Result>;
  /** What the order has brought about; undefined when it has not been carried out. */
  findIn(comments: FeedComment[]): Result | undefined;
}

/**
 * Carries out what was written, and ends the writing, also when its writer works somewhere else by
 * then. When the answer is lost, the discussion tells whether the order has been carried out.
 */
async function carryOut<Result>(
  eventId: string,
  writingKey: string,
  { send, findIn }: Order<Result>,
) {
  const ordered = memberSignal();
  const writing = followWriting(writingKey);
  try {
    return await callService(async (credentials) => {
      const result = await send(credentials);
      writing.end();
      return result;
    }, ordered);
  } catch (error) {
    const discussion = await callService(
      (credentials) => listEventComments(apiBaseUrl, eventId, credentials),
      ordered,
    );
    const result = findIn(commentsOf(discussion));
    if (result === undefined) throw error;
    writing.end();
    return result;
  }
}

export type Discussion = ReturnType<typeof useDiscussion>;

/** The discussion of one event, loaded once it is `needed`, and all that can be done in it. */
export function useDiscussion(
  eventId: string,
  needed: boolean,
  { members, agents }: CandidateLists,
  version?: string,
) {
  const text = getTimelineUiMessages(useLocale().locale);
  async function load(): Promise<LoadedDiscussion> {
    const discussion = await callService((credentials) =>
      listEventComments(apiBaseUrl, eventId, credentials),
    );
    return { ...discussion, loadedAt: Date.now() };
  }
  const loaded = useLoaded(needed ? eventId : null, load, version);
  const { value, reload } = loaded;
  const awaited = useAwaitedAnswer(eventId, value?.threads ?? [], reload);
  const { saving, error } = useProgress(eventId);

  useEffect(() => {
    if (value) keepLostChanges(eventId, commentsOf(value));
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

  /** What fails says so in the one line for errors; everything else shows with the next load. */
  async function save(order: () => Promise<unknown>) {
    const { read, tell } = followProgress(eventId);
    if (read().saving) return;
    const member = memberSignal();
    tell({ saving: true, error: null });
    try {
      await order();
      tell({ saving: false });
    } catch {
      tell({ saving: false, error: member.aborted ? null : text.sendFailed });
    }
  }

  const bodyOf = ({ text, images }: Writing) => composeCommentBody(text, images).trim();

  async function send() {
    const writing = readWriting(eventId);
    if (isBlank(writing) || writing.uploads.length > 0) return;
    const body = encodeTypedMentions(bodyOf(writing), [...members, ...agents]);
    const mentionAgentIds = extractMentionIds(body, "agent");
    const knownIds = value && new Set(commentsOf(value).map(({ id }) => id));
    await save(async () => {
      const parentCommentId = writing.replyTo ?? undefined;
      const mentionUserIds = extractMentionIds(body, "user");
      const comment = { body, parentCommentId, mentionUserIds, mentionAgentIds };
      const id = await carryOut(eventId, eventId, {
        async send(credentials) {
          const posting = { ...credentials, ...comment };
          return (await createEventComment(apiBaseUrl, eventId, posting)).comment.id;
        },
        // An equal one may have stood there before.
        findIn: (comments) =>
          comments.find(
            ({ id, body, userId }) =>
              knownIds?.has(id) === false &&
              body === comment.body &&
              userId === currentMember()?.personId,
          )?.id,
      });
      if (mentionAgentIds.length > 0) awaitAnswer(eventId, id, mentionAgentIds);
    });
  }

  async function saveChange(commentId: string) {
    const key = changeKey(eventId, commentId);
    const body = encodeTypedMentions(bodyOf(readWriting(key)), members);
    if (!body) return;
    const change = { body, mentionUserIds: extractMentionIds(body, "user") };
    await save(() =>
      carryOut(eventId, key, {
        send: (credentials) =>
          patchEventComment(apiBaseUrl, eventId, commentId, { ...credentials, ...change }),
        findIn: (comments) =>
          comments.some(({ id, body }) => id === commentId && body === change.body) || undefined,
      }),
    );
  }

  async function remove(commentId: string) {
    if (!(await confirm(text.confirmDeleteComment, { destructive: true }))) return;
    await save(() =>
      carryOut(eventId, changeKey(eventId, commentId), {
        send: (credentials) => deleteEventComment(apiBaseUrl, eventId, commentId, credentials),
        findIn: (comments) => comments.every(({ id }) => id !== commentId) || undefined,
      }),
    );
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
    remove,
  };
}

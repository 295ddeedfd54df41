import { useCallback, useState } from "react";
import { zavikConfig } from "@/renderer/client/config";
import {
  createEventComment,
  deleteEventComment,
  type EventDiscussion,
  listEventComments,
  patchEventComment,
  type RuntimeEventCommentError,
} from "@/renderer/client/events/eventComments";
import { useLoaded } from "@/renderer/client/loading";
import { callService } from "@/renderer/client/session/calls";
import { currentMember } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getTimelineUiMessages } from "@/renderer/i18n/timeline";
import { useAction } from "@/renderer/kit/action";
import { confirm } from "@/renderer/kit/questions";
import { composeCommentBody } from "../body/hostedImages";
import type { CandidateLists } from "../mentions/candidates";
import { encodeTypedMentions, extractMentionIds } from "../mentions/tokens";
import { awaitAnswer, useAwaitedAnswer } from "./awaitedAnswers";
import { changeKey, endWriting, isBlank, readWriting, type Writing } from "./writings";

const { apiBaseUrl } = zavikConfig;

interface LoadedDiscussion extends EventDiscussion {
  /** The present from which the ages of its comments are told. */
  loadedAt: number;
}

interface NewComment {
  body: string;
  parentCommentId?: string;
  mentionUserIds: string[];
  mentionAgentIds: string[];
}

const commentsOf = ({ threads }: EventDiscussion) =>
  threads.flatMap((thread) => [thread, ...thread.replies]);

/** Posts a comment; answers its id. When the answer is lost, the discussion tells whether it is there. */
async function post(eventId: string, comment: NewComment, knownIds: Set<string>) {
  try {
    const reply = await callService((credentials) =>
      createEventComment(apiBaseUrl, eventId, { ...credentials, ...comment }),
    );
    return reply.comment.id;
  } catch (error) {
    const { status } = error as Partial<RuntimeEventCommentError>;
    const isRefused = status !== undefined && status >= 400 && status < 500;
    if (isRefused) throw error;
    const discussion = await callService((credentials) =>
      listEventComments(apiBaseUrl, eventId, credentials),
    );
    const own = commentsOf(discussion).find(
      ({ id, body, userId }) =>
        !knownIds.has(id) && body === comment.body && userId === currentMember()?.personId,
    );
    if (!own) throw error;
    return own.id;
  }
}

export type Discussion = ReturnType<typeof useDiscussion>;

/** The discussion of one event, loaded once it is `needed`, and all that can be done in it. */
export function useDiscussion(
  eventId: string,
  needed: boolean,
  { members, agents }: CandidateLists,
) {
  const text = getTimelineUiMessages(useLocale().locale);
  const loaded = useLoaded<LoadedDiscussion>(needed ? eventId : null, async () => {
    const discussion = await callService((credentials) =>
      listEventComments(apiBaseUrl, eventId, credentials),
    );
    return { ...discussion, loadedAt: Date.now() };
  });
  const { value, reload } = loaded;
  const awaited = useAwaitedAnswer(eventId, reload);
  const action = useAction();
  const [error, setError] = useState<string | null>(null);

  /** What fails says so in the one line for errors; everything else shows with the next load. */
  async function save(send: () => Promise<unknown>) {
    setError(null);
    const isSaved = await action.run(send);
    if (!isSaved) setError(text.sendFailed);
    await reload();
    return isSaved;
  }

  const bodyOf = ({ text, images }: Writing) => composeCommentBody(text, images).trim();

  async function send() {
    const writing = readWriting(eventId);
    if (isBlank(writing) || writing.uploads.length > 0) return;
    const typed = encodeTypedMentions(bodyOf(writing), members);
    const body = encodeTypedMentions(typed, agents);
    const mentionAgentIds = extractMentionIds(body, "agent");
    const knownIds = new Set(value ? commentsOf(value).map(({ id }) => id) : []);
    await save(async () => {
      const parentCommentId = writing.replyTo ?? undefined;
      const mentionUserIds = extractMentionIds(body, "user");
      const comment = { body, parentCommentId, mentionUserIds, mentionAgentIds };
      const id = await post(eventId, comment, knownIds);
      endWriting(eventId);
      if (mentionAgentIds.length > 0) awaitAnswer(eventId, id, mentionAgentIds);
    });
  }

  async function saveChange(commentId: string) {
    const key = changeKey(eventId, commentId);
    const body = encodeTypedMentions(bodyOf(readWriting(key)), members);
    if (!body) return;
    await save(async () => {
      const change = { body, mentionUserIds: extractMentionIds(body, "user") };
      await callService((credentials) =>
        patchEventComment(apiBaseUrl, eventId, commentId, { ...credentials, ...change }),
      );
      endWriting(key);
    });
  }

  async function remove(commentId: string) {
    if (!(await confirm(text.confirmDeleteComment, { destructive: true }))) return;
    await save(() =>
      callService((credentials) => deleteEventComment(apiBaseUrl, eventId, commentId, credentials)),
    );
  }

  return {
    eventId,
    loaded,
    awaited,
    error,
    setError: useCallback((message: string) => setError(message), []),
    saving: action.busy,
    send,
    saveChange,
    remove,
  };
}

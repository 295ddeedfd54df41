import type { FeedComment } from "@/renderer/client/events/eventComments";
import { mergeTexts } from "@/renderer/client/mergedText";
import { recordOrNull, stringArray, strOrNull, textOf } from "@/renderer/client/serviceRecords";
import { currentMember } from "@/renderer/client/session/memberScope";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import type { Store } from "@/renderer/kit/store";
import {
  composeCommentBody,
  extractHostedCommentImages,
  type HostedImage,
  stripHostedCommentImages,
} from "../body/hostedImages";

/** A comment that is being written or changed. */
interface Writing {
  /** With tokens for those whom it names. */
  text: string;
  images: readonly HostedImage[];
  /** Pictures that are on their way to the service. */
  uploads: readonly string[];
  /** The comment that it answers. */
  replyTo: string | null;
  /** The comment as it was when somebody began to change it. */
  unchanged?: string;
  /** On its way, or back from there: the comments that stood there before. */
  earlier?: readonly string[];
}

const emptyWriting: Writing = { text: "", images: [], uploads: [], replyTo: null };

type Writings = Readonly<Record<string, Writing>>;

export const bodyOf = ({ text, images }: Writing) => composeCommentBody(text, images).trim();

/** Knows the comment that the user has made of a `text`, from those that stood there `earlier`. */
export const isMadeOf =
  (text: string, earlier: readonly string[] = []) =>
  ({ id, body, userId }: FeedComment) =>
    body === text && userId === currentMember()?.personId && !earlier.includes(id);

/** A comment's body as it is written. */
function writtenIn(body: string) {
  const text = stripHostedCommentImages(body);
  const images = extractHostedCommentImages(body);
  return { text, images, unchanged: composeCommentBody(text, images) };
}

/** What is saved of a `change`, which leaves what others have written into the comment since. */
export const changeOf = (written: string, { unchanged }: Writing, now: string) =>
  unchanged === undefined ? written : mergeTexts(unchanged, written, writtenIn(now).unchanged);

function readWritings(value: unknown): Writings {
  const entries = Object.entries(recordOrNull(value) ?? {}).map(([key, stored]) => {
    const { body, replyTo, earlier, unchanged } = recordOrNull(stored) ?? {};
    const about = {
      replyTo: strOrNull(replyTo),
      earlier: Array.isArray(earlier) ? stringArray(earlier) : undefined,
      unchanged: strOrNull(unchanged) ?? undefined,
    };
    return [key, { ...emptyWriting, ...writtenIn(textOf(body)), ...about }];
  });
  return Object.fromEntries(entries);
}

function writingsToStore(all: Writings) {
  const entries = Object.entries(all).flatMap(([key, writing]) => {
    const body = composeCommentBody(writing.text, writing.images);
    const { replyTo, earlier, unchanged } = writing;
    const isWritten = !isBlank(writing) && !isUnchanged(writing);
    return isWritten ? [[key, { body, replyTo, earlier, unchanged }]] : [];
  });
  return Object.fromEntries(entries);
}

/**
 * What waits for its writer, wherever the discussion shows: a new comment under the id of its
 * event, a change under that of its comment as well.
 */
const writings = createOwnedStore<Writings>(() => ({}), {
  key: "zavik.desktop.commentDrafts",
  check: readWritings,
  form: writingsToStore,
});

export const changeKey = (eventId: string, commentId: string) => `${eventId}/${commentId}`;

/** Where a new comment waits until the service has it. */
export const sentKey = (eventId: string) => changeKey(eventId, "");

/** Only what is selected draws anew, not everything for each letter. */
export const useWriting = <Part>(key: string, select: (writing: Writing) => Part) =>
  writings.use((all) => select(all[key] ?? emptyWriting));
export const readWriting = (key: string) => writings.get()[key] ?? emptyWriting;
export const useIsWriting = (key: string) => writings.use((all) => key in all);

function change(store: Store<Writings>, key: string, news: Partial<Writing>) {
  store.set((all) => ({ ...all, [key]: { ...emptyWriting, ...all[key], ...news } }));
}

export const changeWriting = (key: string, news: Partial<Writing>) => change(writings, key, news);

/** Opens a comment for changes. */
export const beginChange = (key: string, body: string) => changeWriting(key, writtenIn(body));

export const endWriting = (key: string) => followWriting(key).end();

/** Makes the way back to the writing for whatever is on its way to it now. */
export function followWriting(key: string) {
  const own = writings.present();
  /** Undefined once nobody writes there any more. */
  const read = () => own.get()[key] as Writing | undefined;
  return {
    read,
    change: (news: Partial<Writing>) => change(own, key, news),
    /** Puts in front of what is written there what has come to nothing elsewhere. */
    giveBack({ text, images, replyTo, earlier }: Writing) {
      const now = read() ?? emptyWriting;
      change(own, key, {
        text: [text, now.text].filter(Boolean).join("\n"),
        images: [...images, ...now.images],
        replyTo: now.replyTo ?? replyTo,
        earlier,
      });
    },
    end: () => own.set(({ [key]: _ended, ...others }) => others),
  };
}

const isUnchanged = ({ text, images, unchanged }: Writing) =>
  composeCommentBody(text, images) === unchanged;

/**
 * Brings what is being written in line with the comments as they are by now. What is written into one
 * that is gone goes on as part of a new one. So does a new one that was on its way at a restart,
 * unless it has arrived. A reply to one that is gone is a comment of its own.
 */
export function followComments(eventId: string, comments: readonly FeedComment[]) {
  const changes = Object.entries(writings.get()).filter(([key]) => key.startsWith(`${eventId}/`));
  for (const [key, writing] of changes) {
    const comment = comments.find(({ id }) => key === changeKey(eventId, id));
    if (comment) {
      if (isUnchanged(writing)) beginChange(key, comment.body);
      continue;
    }
    const hasArrived = comments.some(isMadeOf(bodyOf(writing), writing.earlier));
    if (!hasArrived) followWriting(eventId).giveBack(writing);
    endWriting(key);
  }
  const own = readWriting(eventId);
  const isThere = comments.some(({ id }) => id === own.replyTo);
  if (own.replyTo && !isThere) changeWriting(eventId, { replyTo: null });
  // It was given back since nobody had answered, and has arrived all the same.
  if (own.earlier && comments.some(isMadeOf(bodyOf(own), own.earlier))) endWriting(eventId);
}

export const isBlank = ({ text, images }: Writing) => !text.trim() && images.length === 0;

/** Whether somebody has begun to write in a discussion. */
export function hasWritings(eventId: string) {
  return Object.entries(writings.get()).some(([key, writing]) => {
    if (key.startsWith(changeKey(eventId, ""))) return true;
    return key === eventId && !(isBlank(writing) && writing.uploads.length === 0);
  });
}

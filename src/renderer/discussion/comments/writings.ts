import { recordOrNull, stringArray, strOrNull, textOf } from "@/renderer/client/serviceRecords";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import type { Store } from "@/renderer/kit/store";
import {
  composeCommentBody,
  extractHostedCommentImages,
  type HostedImage,
  stripHostedCommentImages,
} from "../body/hostedImages";

/** A new comment that has left its field, until it is known what has become of it. */
export interface SentComment {
  body: string;
  replyTo: string | null;
  /** The comments that stood there before. */
  earlier: readonly string[];
  /** When it was last on its way. */
  sentAt: number;
}

/** A change of a comment that was ordered, and may have been made although nobody has said so. */
export interface OrderedChange {
  /** What stood in the field. */
  written: string;
  /** What the comment was to say then. */
  body: string;
}

/** What stands in a field for a new comment, or for a change of one. */
interface Writing {
  /** With tokens for those whom it names. */
  text: string;
  images: readonly HostedImage[];
  /** Pictures that are on their way to the service. */
  uploads: readonly string[];
  /** The comment that it answers. */
  replyTo: string | null;
  sent?: SentComment;
  /** The comment from which its change goes on. */
  unchanged?: string;
  ordered?: OrderedChange;
}

const emptyWriting: Writing = { text: "", images: [], uploads: [], replyTo: null };

type Writings = Readonly<Record<string, Writing>>;

/** A comment's body as it is written. */
export function writtenIn(body: string) {
  const text = stripHostedCommentImages(body);
  const images = extractHostedCommentImages(body);
  return { text, images, unchanged: composeCommentBody(text, images) };
}

export const bodyOf = ({ text, images }: Pick<Writing, "text" | "images">) =>
  composeCommentBody(text, images).trim();

export const isBlank = ({ text, images }: Pick<Writing, "text" | "images">) =>
  !text.trim() && images.length === 0;

export const isUnchanged = ({ text, images, unchanged }: Writing) =>
  composeCommentBody(text, images) === unchanged;

function readSent(value: unknown): SentComment | undefined {
  const sent = recordOrNull(value);
  if (!sent) return undefined;
  return {
    body: textOf(sent.body),
    replyTo: strOrNull(sent.replyTo),
    earlier: stringArray(sent.earlier),
    sentAt: Number(sent.sentAt) || 0,
  };
}

function readOrdered(value: unknown): OrderedChange | undefined {
  const ordered = recordOrNull(value);
  return ordered ? { written: textOf(ordered.written), body: textOf(ordered.body) } : undefined;
}

function readWritings(value: unknown): Writings {
  const entries = Object.entries(recordOrNull(value) ?? {}).map(([key, stored]) => {
    const { body, replyTo, sent, unchanged, ordered } = recordOrNull(stored) ?? {};
    const about = {
      replyTo: strOrNull(replyTo),
      sent: readSent(sent),
      unchanged: strOrNull(unchanged) ?? undefined,
      ordered: readOrdered(ordered),
    };
    return [key, { ...emptyWriting, ...writtenIn(textOf(body)), ...about }];
  });
  return Object.fromEntries(entries);
}

function writingsToStore(all: Writings) {
  const entries = Object.entries(all).flatMap(([key, writing]) => {
    const { text, images, uploads: _gone, ...about } = writing;
    const isWritten = !isBlank(writing) && !isUnchanged(writing);
    const body = composeCommentBody(text, images);
    return isWritten || writing.sent ? [[key, { body, ...about }]] : [];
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
    giveBack({ text, images, replyTo }: Pick<Writing, "text" | "images" | "replyTo">) {
      const now = read() ?? emptyWriting;
      change(own, key, {
        text: [text, now.text].filter(Boolean).join("\n"),
        images: [...images, ...now.images],
        replyTo: now.replyTo ?? replyTo,
      });
    },
    end: () => own.set(({ [key]: _ended, ...others }) => others),
  };
}

/** The keys of those comments in a discussion that are being changed. */
export const listChanges = (eventId: string) =>
  Object.keys(writings.get()).filter((key) => key.startsWith(changeKey(eventId, "")));

/** Whether somebody has begun to write in a discussion. */
export function hasWritings(eventId: string) {
  const writing = readWriting(eventId);
  const isEmpty = isBlank(writing) && writing.uploads.length === 0 && !writing.sent;
  return !isEmpty || listChanges(eventId).length > 0;
}

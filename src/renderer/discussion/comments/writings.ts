import {
  type FieldsOf,
  listReader,
  readFields,
  recordOrNull,
  recordReader,
  stringArray,
  strOrNull,
  textOf,
} from "@/renderer/client/serviceRecords";
import { createOwnedStore } from "@/renderer/client/session/ownedStore";
import type { Store } from "@/renderer/kit/store";
import {
  composeCommentBody,
  extractHostedCommentImages,
  type HostedImage,
  stripHostedCommentImages,
} from "../body/hostedImages";

/** A new comment that has left its field, until it is known what has become of it. */
const readSent = recordReader({
  body: textOf,
  replyTo: strOrNull,
  /** The comments that stood there before. */
  earlier: stringArray,
  /** When it was last on its way. */
  sentAt: Number,
});

export type SentComment = NonNullable<ReturnType<typeof readSent>>;

const storedFields = {
  /** The comment that a new one answers. */
  replyTo: strOrNull,
  sent: readSent,
  /** The comment from which its change goes on. */
  unchanged: strOrNull,
  /** Saves of the change, from what stood in the field then. */
  unanswered: listReader({ written: textOf, stored: textOf }),
};

interface Words {
  /** With tokens for those whom it names. */
  text: string;
  images: readonly HostedImage[];
}

/** What stands in a field for a new comment, or for a change of one. */
interface Writing extends Words, FieldsOf<typeof storedFields> {
  /** Pictures that are on their way to the service. */
  uploads: readonly string[];
}

const emptyWriting: Writing = {
  text: "",
  images: [],
  uploads: [],
  replyTo: null,
  sent: null,
  unchanged: null,
  unanswered: [],
};

type Writings = Readonly<Record<string, Writing>>;

/** A comment's body as it is written. */
export function writtenIn(body: string) {
  const text = stripHostedCommentImages(body);
  const images = extractHostedCommentImages(body);
  return { text, images, unchanged: composeCommentBody(text, images) };
}

export const bodyOf = ({ text, images }: Words) => composeCommentBody(text, images).trim();

export const isBlank = ({ text, images }: Words) => !text.trim() && images.length === 0;

export const isUnchanged = ({ text, images, unchanged }: Writing) =>
  composeCommentBody(text, images) === unchanged;

function readWritings(value: unknown): Writings {
  const entries = Object.entries(recordOrNull(value) ?? {}).map(([key, stored]) => {
    const writing = recordOrNull(stored) ?? {};
    const written = writtenIn(textOf(writing.body));
    return [key, { ...emptyWriting, ...written, ...readFields(writing, storedFields) }];
  });
  return Object.fromEntries(entries);
}

function writingToStore(writing: Writing) {
  const { text, images, uploads: _gone, ...about } = writing;
  const isWritten = !isBlank(writing) && !isUnchanged(writing);
  return isWritten || writing.sent
    ? { body: composeCommentBody(text, images), ...about }
    : undefined;
}

/**
 * What waits for its writer, wherever the discussion shows: a new comment under the id of its
 * event, a change under that of its comment as well.
 */
const writings = createOwnedStore<Writings>(() => ({}), {
  key: "zavik.desktop.commentDrafts",
  check: readWritings,
  formOfEach: writingToStore,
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
    giveBack({ text, images, replyTo }: Words & Pick<Writing, "replyTo">) {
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

import { formatMentionToken, type Mention, parseMentionTokens } from "./tokens";

/** A mention as the text field shows it: one unit, with room for a face before the name. */
export interface ComposerPill extends Mention {
  start: number;
  end: number;
}

/** The text of a field and the pills in it. It is always made from the stored value. */
export interface ComposerText {
  display: string;
  pills: readonly ComposerPill[];
}

export const THIN_SPACE = "\u2006";
/** As wide as the face that is drawn over it. */
export const FACE_SPACE = "\u3000";

const composerPillDisplay = (label: string) => THIN_SPACE + FACE_SPACE + label + THIN_SPACE;
const PILL = /\u2006\u3000([^\u2006]+)\u2006/g;

/** Shows a stored value: every token in it is a pill, parted from the word before. */
export function projectComposerPills(value: string): ComposerText {
  let display = "";
  let place = 0;
  const pills = parseMentionTokens(value).map(
    ({ start: tokenStart, end: tokenEnd, ...mention }) => {
      display += value.slice(place, tokenStart);
      if (/[^ \n\t]$/.test(display)) display += " ";
      const start = display.length;
      display += composerPillDisplay(mention.label);
      place = tokenEnd;
      return { ...mention, start, end: display.length };
    },
  );
  return { display: display + value.slice(place), pills };
}

/** What to store for a shown text. A pill that is no longer whole is text like any other. */
export function rebuildComposerValue({ display, pills }: ComposerText) {
  let value = "";
  let place = 0;
  for (const pill of pills.toSorted((one, other) => one.start - other.start)) {
    const isWhole = display.slice(pill.start, pill.end) === composerPillDisplay(pill.label);
    if (!isWhole || pill.start < place) continue;
    value += display.slice(place, pill.start) + formatMentionToken(pill);
    place = pill.end;
  }
  return value + display.slice(place);
}

/** Puts a text in place of a stretch. Pills in the stretch go, those after it move along. */
export function replaceStretch(text: ComposerText, start: number, end: number, by: string) {
  const shift = by.length - (end - start);
  const pills = text.pills.flatMap((pill) => {
    if (pill.end <= start) return pill;
    return pill.start >= end ? { ...pill, start: pill.start + shift, end: pill.end + shift } : [];
  });
  return { display: text.display.slice(0, start) + by + text.display.slice(end), pills };
}

/** The edit between two texts of the field: which stretch has become which text. */
export function findEdit(display: string, next: string) {
  const shorter = Math.min(display.length, next.length);
  let prefix = 0;
  while (prefix < shorter && display[prefix] === next[prefix]) prefix++;
  let suffix = 0;
  while (suffix < shorter - prefix && display.at(-1 - suffix) === next.at(-1 - suffix)) suffix++;
  const written = next.slice(prefix, next.length - suffix);
  return { start: prefix, end: display.length - suffix, written };
}

/** Takes over an edit of the field. A pill that comes back whole stands for the same one again. */
export function applyComposerDisplayChange(
  text: ComposerText,
  next: string,
  findMention: (label: string) => Mention | undefined,
): ComposerText {
  const { start, end, written } = findEdit(text.display, next);
  const { display, pills } = replaceStretch(text, start, end, written);
  const returned = [...display.matchAll(PILL)].flatMap(({ 0: shown, 1: label = "", index }) => {
    const mention = findMention(label);
    const isKnown = pills.some((pill) => pill.start === index);
    return mention && !isKnown ? { ...mention, start: index, end: index + shown.length } : [];
  });
  return { display, pills: [...pills, ...returned] };
}

/** The pills that a key has only torn when it took a word or a line at once; null without any. */
export function stretchOfTornPills(text: ComposerText, next: string) {
  const { start, end } = findEdit(text.display, next);
  return start < end ? stretchToDelete(text, start, end, "Delete") : null;
}

/** Puts a pill and a space in place of what was typed to find it; `end` is behind the space. */
export function insertComposerMention(
  text: ComposerText,
  start: number,
  end: number,
  mention: Mention,
) {
  const gap = /\S$/.test(text.display.slice(0, start)) ? " " : "";
  const shown = composerPillDisplay(mention.label);
  const { display, pills } = replaceStretch(text, start, end, `${gap}${shown} `);
  const from = start + gap.length;
  const pill = { ...mention, start: from, end: from + shown.length };
  return { text: { display, pills: [...pills, pill] }, end: pill.end + 1 };
}

/** Where a place of an edited text is once the text is shown anew from its stored value. */
export function placeWhenStored({ display, pills }: ComposerText, place: number) {
  const before = pills.filter((pill) => pill.end <= place);
  const value = rebuildComposerValue({ display: display.slice(0, place), pills: before });
  return projectComposerPills(value).display.length;
}

/** The stretch that goes with a deletion: a pill only goes whole. Null when it touches none. */
export function stretchToDelete(
  { pills }: ComposerText,
  start: number,
  end: number,
  key: "Backspace" | "Delete",
) {
  const isCaret = start === end;
  const hit = pills.filter((pill) => {
    if (!isCaret) return pill.start < end && pill.end > start;
    return key === "Backspace"
      ? pill.start < start && start <= pill.end
      : pill.start <= start && start < pill.end;
  });
  if (hit.length === 0) return null;
  const starts = hit.map((pill) => pill.start);
  const ends = hit.map((pill) => pill.end);
  if (isCaret) return { start: Math.min(...starts), end: Math.max(...ends) };
  return { start: Math.min(start, ...starts), end: Math.max(end, ...ends) };
}

/**
 * The caret never stands inside a pill. It steps over one at whose edge it was, and goes to the
 * nearer edge of any other.
 */
export function snapCursorOutOfPill({ pills }: ComposerText, cursor: number, before?: number) {
  const pill = pills.find(({ start, end }) => start < cursor && cursor < end);
  if (!pill) return cursor;
  if (before === pill.end) return pill.start;
  if (before === pill.start) return pill.end;
  return cursor - pill.start <= pill.end - cursor ? pill.start : pill.end;
}

/** What is being typed at the caret to find something. */
export interface ComposerQuery {
  mode: "mention" | "skill";
  /** Where its "@" or "/" stands. */
  start: number;
  query: string;
}

export function resolveComposerQuery(
  { display, pills }: ComposerText,
  cursor: number,
): ComposerQuery | null {
  const before = display.slice(0, cursor);
  const mention = /(?<=^|[ \n(])@([^\s@]*)$/.exec(before);
  const isInPill = pills.some(({ start, end }) => start < cursor && cursor < end);
  if (mention && !isInPill) {
    return { mode: "mention", start: mention.index, query: mention[1] ?? "" };
  }
  const skill = /(?<=^|[ \n\t])\/([^\s/]*)$/.exec(before);
  return skill && { mode: "skill", start: skill.index, query: skill[1] ?? "" };
}

export const isSameQuery = (one: ComposerQuery | null, other: ComposerQuery | null) =>
  one?.mode === other?.mode && one?.start === other?.start && one?.query === other?.query;

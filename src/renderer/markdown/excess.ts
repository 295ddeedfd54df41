const DEEPEST = 50;
const NESTED = new RegExp(`^(?:[ \\t]*(?:>|(?:[-*+]|\\d+[.)])[ \\t])){${DEEPEST}}`, "m");
const INDENTED = new RegExp(`^[ \\t]{${DEEPEST * 2},}(?:[-*+]|\\d+[.)])[ \\t]`, "m");
const MOST_MARKS = 4000;
const LONGEST = 100_000;

/**
 * Thousands of quotes in each other, or of asterisks in one paragraph, take a parser minutes and
 * nest deeper than a page can.
 */
function isTooMuchToParse(text: string) {
  if (NESTED.test(text) || INDENTED.test(text)) return true;
  if (text.length > LONGEST) return !text.includes("](data:image/");
  return text.length > MOST_MARKS && (text.match(/[*_~`[<$]|\|.*?\|/g)?.length ?? 0) > MOST_MARKS;
}

interface Piece {
  source: string;
  /** To be shown as plain text. */
  isExcess: boolean;
}

const PARAGRAPH_END = /(?<=\n[ \t]*\n)(?=\S)/;

/** Sets the paragraphs apart that are too much for the parser. The pieces make the text again. */
export function splitAtExcess(text: string): Piece[] {
  if (!isTooMuchToParse(text)) return [{ source: text, isExcess: false }];
  const pieces: Piece[] = [];
  for (const source of text.split(PARAGRAPH_END)) {
    const isExcess = isTooMuchToParse(source);
    const last = pieces.at(-1);
    if (last && !last.isExcess && !isExcess) last.source += source;
    else pieces.push({ source, isExcess });
  }
  return pieces;
}

import type { Paragraph } from "mdast";
import { codeOfLines } from "@/renderer/kit/fences";

/** The class of a paragraph that keeps its lines. */
export const PLAIN = "whitespace-pre-wrap";

const DEEPEST = 50;
const NESTED = new RegExp(`^(?:[ \\t]*(?:>|(?:[-*+]|\\d+[.)])[ \\t])){${DEEPEST}}`, "m");
const INDENTED = new RegExp(`^[ \\t]{${DEEPEST * 2},}(?:[-*+]|\\d+[.)])[ \\t]`, "m");
const MOST_MARKS = 4000;
const LONGEST = 50_000;
/** For each of them the parser looks for an end through all that follows. */
const MOST_ENDLESS_COMMENTS = 50;

/**
 * Thousands of quotes in each other, or of asterisks in one paragraph, take a parser minutes and
 * nest deeper than a page can.
 */
function isTooMuchToParse(text: string) {
  if (NESTED.test(text) || INDENTED.test(text)) return true;
  const endless = text.slice(text.lastIndexOf("-->") + 1).match(/<!--/g);
  if (endless && endless.length > MOST_ENDLESS_COMMENTS) return true;
  if (text.length > LONGEST) return !text.includes("](data:image/");
  return text.length > MOST_MARKS && (text.match(/[*_~`[\]<$]/g)?.length ?? 0) > MOST_MARKS;
}

/** A line that makes a heading of the one before it, be it in a quote or an item. */
const UNDERLINE = /(?<=[^\n])\n[ \t>]*(?:=+|-+)[ \t\r]*(?=\n|$)/g;

/** For each of them the parser goes through much of what came before. */
const MOST_UNDERLINES = 1000;

const underlinesIn = (text: string) => text.match(UNDERLINE)?.length ?? 0;

interface Piece {
  source: string;
  /** To be shown as plain text. */
  isExcess: boolean;
}

/** An item or a row. Marks never match across its beginning. */
const NEW_UNIT = /^[ \t>]*(?:(?:[-*+]|\d+[.)])[ \t]|\|)/;

/** Splits a text where the parser, too, begins anew. Code is one piece, however long. */
function unitsOf(text: string) {
  const lines = text.split(/(?<=\n)/);
  const codes = codeOfLines(lines);
  const units: { source: string; isCode: boolean }[] = [];
  for (const [index, line] of lines.entries()) {
    const isCode = codes[index] !== null;
    const unit = units.at(-1);
    const isNew = !isCode && (NEW_UNIT.test(line) || !lines[index - 1]?.trim());
    if (unit && unit.isCode === isCode && !isNew) unit.source += line;
    else units.push({ source: line, isCode });
  }
  return units;
}

/** Sets apart what is too much for the parser. The pieces make the text again. */
export function splitAtExcess(text: string): Piece[] {
  if (!isTooMuchToParse(text) && underlinesIn(text) <= MOST_UNDERLINES) {
    return [{ source: text, isExcess: false }];
  }
  const pieces: Piece[] = [];
  let underlines = 0;
  for (const { source, isCode } of unitsOf(text)) {
    const own = isCode ? 0 : underlinesIn(source);
    underlines += own;
    const isHeadingTooMany = own > 0 && underlines > MOST_UNDERLINES;
    const isExcess = !isCode && (isHeadingTooMany || isTooMuchToParse(source));
    const last = pieces.at(-1);
    if (last?.isExcess === isExcess) last.source += source;
    else pieces.push({ source, isExcess });
  }
  return pieces;
}

/** A text as it is written, in the same lines. */
export function plainParagraph(value: string): Paragraph {
  return {
    type: "paragraph",
    children: [{ type: "text", value }],
    data: { hProperties: { className: [PLAIN] } },
  };
}

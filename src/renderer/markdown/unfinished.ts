import { codeOfLines } from "@/renderer/kit/fences";

/** A line that is no more than the beginning of something, or makes a heading of the words above. */
const SIGNS = /^[-=+*#`~|:$>.)[\]\d\s]*$/;
const HALF_LINK = /!?\[([^\][\n]*)\]\([^)\n]{0,2000}$/;
/** The first of two signs that end bold words, a dollar that may begin a name, or half an emoji. */
const HALF_END = /[*_]$(?<=(?:\*\*|__)[^*_\n]+.)|(?<!\$)\$$|[\uD800-\uDBFF]$/;

const MARKS = /`+|~~|~$|\*+/g;
/** Escaped, in a formula or between figures. */
const isLiteral = (before = "", after = "") =>
  /[\\^{]/.test(before) || /^\w\w$/.test(before + after);

/** Ends the code, the bold and the struck words that have begun in a line, as they will end. */
function endMarks(line: string) {
  const open: string[] = [];
  for (const { 0: mark, index } of line.matchAll(MARKS)) {
    const before = line[index - 1];
    const after = line[index + mark.length];
    const isInCode = open.at(-1)?.startsWith("`");
    if (isInCode ? open.at(-1) === mark : open.includes(mark)) open.length = open.lastIndexOf(mark);
    else if (isInCode || isLiteral(before, after)) continue;
    else if (after === undefined) return line.slice(0, index).trimEnd() + open.reverse().join("");
    else if (after.trim()) open.push(mark);
  }
  return open.length > 0 ? line.trimEnd() + open.reverse().join("") : line;
}

/**
 * A text as it is to be drawn while its last line is still being written: without signs that may yet
 * mean one thing or another, and without half an address.
 */
export function withoutGuesses(text: string, isInTable: boolean) {
  const lines = text.split("\n");
  const last = lines.length - 1;
  const codes = codeOfLines(lines);
  const isInCode = codes[last] !== null;
  if (isInCode && (codes[last - 1] ?? null) !== null) {
    // A fence may be about to close.
    return /^[\s>]*[`~]+$/.test(lines[last] ?? "") ? lines.with(last, "").join("\n") : text;
  }
  if (isInCode || SIGNS.test(lines[last] ?? "")) lines[last] = "";
  // The first line of a table is one only together with the second.
  const head = lines.findLastIndex((line) => line.trim());
  const isHead = lines[head]?.trimStart().startsWith("|") && !lines[head - 1]?.includes("|");
  if (isHead && !(isInTable && head === 0)) lines.length = head;
  return lines
    .join("\n")
    .replace(HALF_LINK, (half, words) => (half.startsWith("!") ? "" : words))
    .replace(HALF_END, "")
    .replace(/.+$/, endMarks);
}

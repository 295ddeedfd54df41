import { codeOfLines } from "@/renderer/kit/fences";

/** A line that is no more than the beginning of something, or makes a heading of the words above. */
const SIGNS = /^[-=+*#`~|:$>.)[\]\d\s]*$/;
const HALF_LINK = /!?\[([^\][\n]*)\]\([^)\n]{0,2000}$/;
/** The first of two signs that end bold words, a dollar that may begin a name, or half an emoji. */
const HALF_END = /[*_]$(?<=(?:\*\*|__)[^*_\n]+.)|(?<!\$)\$$|[\uD800-\uDBFF]$/;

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
    .replace(HALF_END, "");
}

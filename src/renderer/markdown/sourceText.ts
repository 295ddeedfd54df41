import { outsideCode } from "@/renderer/kit/fences";
import { fitRows } from "./tableRows";

/** Two escaped stars, and no more. */
const STARS = /(?<!\*)\\\*\\\*(?!\\\*)/.source;

/** Between such signs they belong to a pattern like "src/**.ts", or to "2**3", and mark nothing. */
const starsUnlessBetween = (before: string, after: string) =>
  `(?!(?<=${before})${STARS}${after})${STARS}`;

const BEGINNING = starsUnlessBetween("[\\w/]", "[\\w/.]");
const END = starsUnlessBetween("[\\w/.]", "[\\w/]");
const BOLD = outsideCode(new RegExp(`${BEGINNING}([^]+?)${END}|&#42;&#42;([^]+?)&#42;&#42;`));

/**
 * Rich editors escape asterisks that were meant as bold, with backslashes or as references. Those
 * in code stay as they are.
 */
export function normalizeEscapedMarkdownEmphasis(markdown: string) {
  if (!/\\\*\\\*|&#42;&#42;/.test(markdown)) return markdown;
  return markdown.replace(BOLD, (found, _marks, escaped, referenced) => {
    const words = escaped ?? referenced;
    return words ? `**${words}**` : found;
  });
}

/** The address of a link has its brackets escaped, too. */
const INLINE_TEX = outsideCode(/\]\((?:\\.|[^\s\\()])+|(?<!\\)\\\(([^\n]{1,500}?)\\\)/);
const DISPLAYED_TEX = outsideCode(
  /(?<!\\)\\\[([ \t][^\n]{1,1000}?[ \t]|[ \t]*\n[\s\S]{1,5000}?\n[ \t>]*)\\\]/,
);
/** The beginning of some whose end is still to come. */
const HALF_TEX = /\\\[(?<=^[ \t>]*\\\[)(?=[ \t]*\n[ \t>]*[^\s>](?![\s\S]*\\\]))/m;

const TEX = /\\[a-z]|[\^_=]/i;

/** Some models enclose TeX in escaped brackets, and set blanks there. Others escape "[TODO]" so. */
function normalizeTexBrackets(markdown: string) {
  if (!/\\[[(]/.test(markdown)) return markdown;
  return markdown
    .replace(INLINE_TEX, (found, _marks, tex = "") =>
      /^\p{ASCII}+$|\\[a-z]|[\^_]/iu.test(tex) ? `$${tex.trim()}$` : found,
    )
    .replace(DISPLAYED_TEX, (found, _marks, tex = "") => (TEX.test(tex) ? `$$${tex}$$` : found))
    .replace(HALF_TEX, () => "$$");
}

const EMPTY_LINE = /\n[ \t>]*(?=\n)/g;

/** What may stand between two pairs of dollars. */
const FORMULA = /(?:[^$]|\$(?!\$)){1,5000}?/.source;
const BEHIND_WORDS = /(?<=[^\s>$][ \t]*)/.source;

/** Formulas between dollars, and what stands in those that begin behind words and end below them. */
const DOLLARS = outsideCode(
  new RegExp(`${BEHIND_WORDS}\\$\\$([ \\t]*\\n${FORMULA}\\n[ \\t>]*)\\$\\$|\\$\\$${FORMULA}\\$\\$`),
);

/** An empty line would end the paragraph, and the formula with it. In TeX, a comment stands for none. */
function fillEmptyLines(markdown: string) {
  if (!/\$\$[ \t]*\n/.test(markdown)) return markdown;
  return markdown.replace(DOLLARS, (found, _marks, tex = "") =>
    tex.split(EMPTY_LINE).every((part: string) => TEX.test(part))
      ? found.replace(EMPTY_LINE, "$&%")
      : found,
  );
}

/** What every view does with a text before it reads it as markdown. Lines keep their numbers. */
export function prepareWebMarkdownSource(markdown: string | null | undefined) {
  const text = normalizeTexBrackets(normalizeEscapedMarkdownEmphasis(markdown ?? ""));
  return fitRows(fillEmptyLines(text));
}

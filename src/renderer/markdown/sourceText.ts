/** Rich editors escape asterisks that were meant as bold, with backslashes or as references. */
export function normalizeEscapedMarkdownEmphasis(markdown: string) {
  return markdown
    .replace(/\\\*\\\*([\s\S]+?)\\\*\\\*/g, "**$1**")
    .replace(/&#42;&#42;([\s\S]+?)&#42;&#42;/g, "**$1**");
}

/** What every view does with a text before it reads it as markdown. Lines keep their numbers. */
export function prepareWebMarkdownSource(markdown: string | null | undefined) {
  return normalizeEscapedMarkdownEmphasis(markdown ?? "");
}

/** Code, which begins and ends with the same marks, or what was meant as bold. */
const CODE_OR_BOLD =
  /(?<![`~])(`+|~{3,})(?![`~])[\s\S]*?(?<![`~])\1(?![`~])|\\\*\\\*([\s\S]+?)\\\*\\\*|&#42;&#42;([\s\S]+?)&#42;&#42;/g;

/**
 * Rich editors escape asterisks that were meant as bold, with backslashes or as references. Those
 * in code stay as they are.
 */
export function normalizeEscapedMarkdownEmphasis(markdown: string) {
  if (!/\\\*\\\*|&#42;&#42;/.test(markdown)) return markdown;
  return markdown.replace(CODE_OR_BOLD, (found, _marks, escaped, referenced) => {
    const words = escaped ?? referenced;
    return words ? `**${words}**` : found;
  });
}

/** What every view does with a text before it reads it as markdown. Lines keep their numbers. */
export function prepareWebMarkdownSource(markdown: string | null | undefined) {
  return normalizeEscapedMarkdownEmphasis(markdown ?? "");
}

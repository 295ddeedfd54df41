import { fromMarkdown, type Options } from "mdast-util-from-markdown";
import { gfmStrikethroughFromMarkdown } from "mdast-util-gfm-strikethrough";
import { gfmTableFromMarkdown } from "mdast-util-gfm-table";
import { gfmStrikethrough } from "micromark-extension-gfm-strikethrough";
import { gfmTable } from "micromark-extension-gfm-table";

type Node = ReturnType<typeof fromMarkdown>["children"][number];

const PREVIEW_LENGTH = 200;

const dialect: Options = {
  extensions: [gfmTable(), gfmStrikethrough({ singleTilde: false })],
  mdastExtensions: [gfmTableFromMarkdown(), gfmStrikethroughFromMarkdown()],
};

/**
 * Agents put notes for other agents at the end of a body, below a line with the comment "meta".
 * People never see them.
 */
export function splitAgentMetaAppendix(markdown: string) {
  const start = markdown.search(/^<!--\s*meta\s*-->\s*$/m);
  if (start < 0) return { body: markdown, appendix: "" };
  return { body: markdown.slice(0, start), appendix: markdown.slice(start) };
}

export function stripAgentMetaAppendix(markdown: string | null | undefined) {
  return splitAgentMetaAppendix(markdown ?? "").body.trimEnd();
}

/** Only words remain: no markers, pictures or HTML. A blank parts one paragraph from the next. */
function wordsOf(node: Node): string {
  switch (node.type) {
    case "text":
    case "inlineCode":
      return node.value;
    case "code":
      return ` ${node.value} `;
    case "break":
      return " ";
  }
  if (!("children" in node)) return "";
  const words = node.children.map(wordsOf).join("");
  return node.type === "paragraph" || node.type === "heading" || node.type === "tableCell"
    ? ` ${words} `
    : words;
}

/** The beginning of an event's body as plain text. */
export function feedMarkdownPreview(markdown: string) {
  const { children } = fromMarkdown(stripAgentMetaAppendix(markdown), dialect);
  const words = children.map(wordsOf).join("");
  return words.replace(/\s+/g, " ").trim().slice(0, PREVIEW_LENGTH);
}

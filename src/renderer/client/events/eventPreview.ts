import { fromMarkdown, type Options } from "mdast-util-from-markdown";
import { gfmStrikethroughFromMarkdown } from "mdast-util-gfm-strikethrough";
import { gfmTableFromMarkdown } from "mdast-util-gfm-table";
import { gfmStrikethrough } from "micromark-extension-gfm-strikethrough";
import { gfmTable } from "micromark-extension-gfm-table";
import { isLinkTarget } from "../links/targets";

type Node = ReturnType<typeof fromMarkdown>["children"][number];

const PREVIEW_LENGTH = 200;
/** How much of a body is read for it; markers, addresses and HTML leave no words. */
const READ_LENGTH = 4000;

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
    case "definition":
      return isLinkTarget(node.url) ? "" : ` [${node.label}]: ${node.url} `;
  }
  if (!("children" in node)) return "";
  const words = node.children.map(wordsOf).join("");
  return node.type === "paragraph" || node.type === "heading" || node.type === "tableCell"
    ? ` ${words} `
    : words;
}

/** The beginning of an event's body as plain text. */
export function feedMarkdownPreview(markdown: string) {
  const body = stripAgentMetaAppendix(markdown);
  // Up to the end of a line, since half a picture's address would read as text.
  const end = body.indexOf("\n", READ_LENGTH);
  const { children } = fromMarkdown(end < 0 ? body : body.slice(0, end), dialect);
  const words = children.map(wordsOf).join("");
  return words.replace(/\s+/g, " ").trim().slice(0, PREVIEW_LENGTH);
}

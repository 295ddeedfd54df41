import { fromMarkdown, type Options } from "mdast-util-from-markdown";
import { gfmStrikethroughFromMarkdown } from "mdast-util-gfm-strikethrough";
import { gfmTableFromMarkdown } from "mdast-util-gfm-table";
import { gfmStrikethrough } from "micromark-extension-gfm-strikethrough";
import { gfmTable } from "micromark-extension-gfm-table";
import { codeOfLines } from "@/renderer/kit/fences";
import { syntaxOfTags, tagsIn } from "@/renderer/kit/tags";
import { isLinkTarget } from "../links/targets";

type Node = ReturnType<typeof fromMarkdown>["children"][number];

export const FEED_PREVIEW_LENGTH = 200;
/** How much of a body is read for it; markers, addresses and HTML leave no words. */
const READ_LENGTH = 4000;

function dialectOf(text: string): Options {
  const tags = new Set(tagsIn(text));
  return {
    extensions: [gfmTable(), gfmStrikethrough({ singleTilde: false }), syntaxOfTags(() => tags)],
    mdastExtensions: [gfmTableFromMarkdown(), gfmStrikethroughFromMarkdown()],
  };
}

const META = /^<!--\s*meta\s*-->\s*$/m;

/**
 * Agents put notes for other agents at the end of a body, below a line with the comment "meta".
 * People never see them. In code the line is an example.
 */
export function splitAgentMetaAppendix(markdown: string) {
  const lines = META.test(markdown) ? markdown.split("\n") : [];
  const codes = codeOfLines(lines);
  const start = lines.findIndex((line, index) => codes[index] === null && META.test(line));
  if (start < 0) return { body: markdown, appendix: "" };
  const body = lines.slice(0, start).map((line) => `${line}\n`);
  return { body: body.join(""), appendix: lines.slice(start).join("\n") };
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
  const beginning = end < 0 ? body : body.slice(0, end);
  const { children } = fromMarkdown(beginning, dialectOf(body));
  const words = children.map(wordsOf).join("");
  return words.replace(/\s+/g, " ").trim().slice(0, FEED_PREVIEW_LENGTH);
}

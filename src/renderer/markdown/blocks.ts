import type { List, Root, RootContent } from "mdast";
import remarkParse from "remark-parse";
import { unified } from "unified";
import { zavikRemarkPlugins } from "./dialect";
import { prepareWebMarkdownSource } from "./sourceText";

/** One block of a text, or one item of a list. */
export interface Block {
  /** The sources of all blocks make the text again. */
  source: string;
  tree: Root;
  /** The list of an item, the same for all of its items. */
  list?: List;
}

const FENCE = /^(?:[ \t]*\n)*(`{3,}|~{3,})([\w+#.-]*)[ \t]*\n/;

/** Code at the beginning of a text. It is often long and needs no parser. */
function readCode(text: string): Block | null {
  const [opening, fence = "", lang] = FENCE.exec(text) ?? [];
  if (!opening || text.includes("\r")) return null;
  const rest = text.slice(opening.length);
  const closing = new RegExp(`^ {0,3}${fence}${fence[0]}*[ \\t]*(?:\\n|$(?![^]))`, "m").exec(rest);
  const value = prepareWebMarkdownSource(rest.slice(0, closing?.index).replace(/\n$/, ""));
  const length = closing ? opening.length + closing.index + closing[0].length : text.length;
  return {
    source: text.slice(0, length),
    tree: { type: "root", children: [{ type: "code", lang, value }] },
  };
}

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

const PARAGRAPH_END = /(?<=\n[ \t]*\n)(?=\S)/;
const LONGEST_PIECE = 10_000;

/** The paragraphs that are too much for the parser as plain text, the others as `parse` reads them. */
function readAroundExcess(text: string, parse: (text: string) => Block[]): Block[] {
  const paragraphs = text.split(PARAGRAPH_END);
  const index = paragraphs.findIndex(isTooMuchToParse);
  const excess = paragraphs[index];
  if (excess === undefined) return parse(text);
  const pieces = excess.match(new RegExp(`[^]{1,${LONGEST_PIECE}}`, "g")) ?? [];
  return [
    ...parse(paragraphs.slice(0, index).join("")),
    ...pieces.map((source) => {
      const words: RootContent = { type: "paragraph", children: [{ type: "text", value: source }] };
      return { source, tree: { type: "root", children: [words] } } satisfies Block;
    }),
    ...readAroundExcess(paragraphs.slice(index + 1).join(""), parse),
  ];
}

const parser = unified().use(remarkParse).use(zavikRemarkPlugins).freeze();

const lineOf = (node: RootContent | undefined) => node?.position?.start.line ?? 1;

function offsetOfLine(text: string, line: number) {
  const lineEnds = /\r\n|\r|\n/g;
  for (let passed = 1; passed < line; passed++) lineEnds.exec(text);
  return lineEnds.lastIndex;
}

function parseBlocks(text: string, definitions: string): Block[] {
  // The comment ends whatever the last definition would take in.
  const before = definitions && `${definitions}\n\n<!-- -->\n\n`;
  const linesBefore = before.split("\n").length - 1;
  const { children } = parser.parse(before + prepareWebMarkdownSource(text));
  const targets = children.filter(({ type }) => type === "definition");

  const found = children
    .filter((node) => lineOf(node) > linesBefore)
    .flatMap((node): { node: RootContent; line: number; list?: List }[] => {
      if (node.type !== "list") return [{ node, line: lineOf(node) }];
      return node.children.map((item) => ({
        node: { ...node, spread: false, children: [item] },
        line: lineOf(item),
        list: node,
      }));
    });
  const ends = found.slice(1).map(({ line }) => offsetOfLine(text, line - linesBefore));
  return found.map(({ node, list }, index) => ({
    source: text.slice(ends[index - 1] ?? 0, ends[index]),
    tree: { type: "root", children: [node, ...targets] },
    list,
  }));
}

/**
 * Reads a text that begins with a block or an item. The definitions are those of links and notes
 * that stand elsewhere.
 */
export function readBlocks(text: string, definitions: string): Block[] {
  const code = readCode(text);
  if (code) return [code, ...readBlocks(text.slice(code.source.length), definitions)];
  const parse = (part: string) => parseBlocks(part, definitions);
  return isTooMuchToParse(text) ? readAroundExcess(text, parse) : parse(text);
}

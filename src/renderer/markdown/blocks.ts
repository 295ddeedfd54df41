import type { List, Root, RootContent } from "mdast";
import remarkParse from "remark-parse";
import { unified } from "unified";
import { zavikRemarkPlugins } from "./dialect";
import { splitAtExcess } from "./excess";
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
  const value = rest.slice(0, closing?.index).replace(/\n$/, "");
  const length = closing ? opening.length + closing.index + closing[0].length : text.length;
  return {
    source: text.slice(0, length),
    tree: { type: "root", children: [{ type: "code", lang, value }] },
  };
}

const LONGEST_PIECE = 10_000;

function plainBlocks(text: string): Block[] {
  const pieces = text.match(new RegExp(`[^]{1,${LONGEST_PIECE}}`, "g")) ?? [];
  return pieces.map((source) => {
    const words: RootContent = { type: "paragraph", children: [{ type: "text", value: source }] };
    return { source, tree: { type: "root", children: [words] } };
  });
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
  return splitAtExcess(text).flatMap(({ source, isExcess }) =>
    isExcess ? plainBlocks(source) : parseBlocks(source, definitions),
  );
}

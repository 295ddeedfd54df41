import type { List, Root, RootContent, Table } from "mdast";
import type { Construct } from "micromark-util-types";
import remarkParse from "remark-parse";
import { type Processor, unified } from "unified";
import { partnerOf, tagsIn } from "@/renderer/kit/tags";
import { zavikRemarkPlugins } from "./dialect";
import { plainParagraph, splitAtExcess } from "./excess";
import { prepareWebMarkdownSource } from "./sourceText";

/** One block of a text, one item of a list or one row of a table. */
export interface Block {
  /** The sources of all blocks make the text again. */
  source: string;
  tree: Root;
  /** The list or table of an item or a row, the same for all of them. */
  whole?: List | Table;
}

/** What counts for other blocks, too: the target of a link or a note, or half of an element. */
export interface Definition {
  /** How a text refers to it, in lower case. */
  label: string;
  /** As much of it as links need. */
  source: string;
}

const FENCE = /^(?:[ \t]*\n)*(`{3,}|~{3,})([\w+#.-]*)[ \t]*\n/;

/** The rest of a line, with the empty ones below it. */
const LINE_END = "[ \\t]*(?:\\n[ \\t]*(?=\\n|$(?![^])))*(?:\\n|$(?![^]))";

/** Code at the beginning of a text. It is often long and needs no parser. */
function readCode(text: string): Block | null {
  const [opening, fence = "", lang] = FENCE.exec(text) ?? [];
  if (!opening || text.includes("\r")) return null;
  const rest = text.slice(opening.length);
  const closing = new RegExp(`^ {0,3}${fence}${fence[0]}*${LINE_END}`, "m").exec(rest);
  const value = rest.slice(0, closing?.index).replace(/\n$/, "");
  const length = closing ? opening.length + closing.index + closing[0].length : text.length;
  return {
    source: text.slice(0, length),
    tree: { type: "root", children: [{ type: "code", lang, value }] },
  };
}

function noteOf(name: string): Definition {
  const label = `[^${name.toLowerCase()}]`;
  return { label, source: label };
}

export function definitionsOf({ tree, source }: Block): Definition[] {
  const block = tree.children[0];
  if (block?.type === "code") return [];
  const tags = tagsIn(source).map((tag) => ({
    label: partnerOf(tag),
    source: `<!-- ${tag} -->`,
  }));
  if (block?.type === "definition") return [...tags, { label: `[${block.identifier}]`, source }];
  if (block?.type !== "footnoteDefinition") return tags;
  return [...tags, noteOf(block.label ?? block.identifier)];
}

/**
 * The notes to which a text refers. Mostly they come after all else, and what they say does not
 * matter to the references, so that these need not wait for them.
 */
export const expectedNotes = (text: string) =>
  [...text.matchAll(/\[\^(\w+)\](?!:)/g)].map(([, name = ""]) => noteOf(name));

/** Those of the definitions that a text may refer to. */
export function usedDefinitions(text: string, definitions: Definition[]) {
  if (definitions.length === 0) return definitions;
  const words = text.toLowerCase().replace(/\s+/g, " ");
  return definitions.filter(({ label }) => words.includes(label));
}

/** The parser takes only references to notes that it has met; these stand elsewhere in the text. */
let notesElsewhere: string[] = [];

const meetNotes: Construct = {
  tokenize(_effects, _ok, nok) {
    this.parser.gfmFootnotes = [...(this.parser.gfmFootnotes ?? []), ...notesElsewhere];
    notesElsewhere = [];
    return nok;
  },
};

function remarkNotesElsewhere(this: Processor) {
  const data = this.data();
  data.micromarkExtensions = [...(data.micromarkExtensions ?? []), { text: { 91: meetNotes } }];
}

const parser = unified()
  .use(remarkParse)
  .use([...zavikRemarkPlugins, remarkNotesElsewhere])
  .freeze();

/** To the parser, an underlined heading begins with the targets of links right above it. */
function lineOf({ type, position }: RootContent, above?: RootContent) {
  const line = position?.start.line ?? 1;
  return type === "heading" ? Math.max(line, (above?.position?.end.line ?? 0) + 1) : line;
}

function offsetOfLine(text: string, line: number) {
  const lineEnds = /\r\n|\r|\n/g;
  for (let passed = 1; passed < line; passed++) lineEnds.exec(text);
  return lineEnds.lastIndex;
}

interface Part {
  node: RootContent;
  line: number;
  whole?: List | Table;
}

function partsOf(node: RootContent, index: number, all: RootContent[]): Part[] {
  if (node.type === "list") {
    return node.children.map((item) => ({
      node: { ...node, spread: false, children: [item] },
      line: lineOf(item),
      whole: node,
    }));
  }
  if (node.type === "table") {
    return node.children.map((row, index) => ({
      // Only below a head is it a row.
      node: { ...node, children: index ? [{ type: "tableRow", children: [] }, row] : [row] },
      line: lineOf(row),
      whole: node,
    }));
  }
  return [{ node, line: lineOf(node, all[index - 1]) }];
}

function parseBlocks(text: string, definitions: Definition[], tableHead: string): Block[] {
  const used = usedDefinitions(text, definitions);
  const isNote = ({ label }: Definition) => label.startsWith("[^");
  notesElsewhere = used.filter(isNote).map(({ label }) => label.slice(2, -1).toUpperCase());
  const known = used.filter((target) => !isNote(target)).map(({ source }) => `${source}\n\n`);
  // The comment ends whatever the last definition would take in, and says that comments have ends.
  if (known.length > 0 || text.includes("<!--")) known.push("<!-- -->\n\n");
  const before = known.join("") + tableHead;
  const linesBefore = before.split("\n").length - 1;
  const { children } = parser.parse(prepareWebMarkdownSource(before + text));
  const targets = children.filter(({ type }) => type === "definition");

  const found = children.flatMap(partsOf).filter(({ line }) => line > linesBefore);
  const ends = found.slice(1).map(({ line }) => offsetOfLine(text, line - linesBefore));
  return found.map(({ node, whole }, index) => ({
    source: text.slice(ends[index - 1] ?? 0, ends[index]),
    tree: { type: "root", children: [node, ...targets] },
    whole,
  }));
}

/**
 * Reads a text that begins with a block, an item or a row. For a row, the head of its table is
 * needed; the definitions are those of links and notes that stand elsewhere.
 */
export function blocksIn(text: string, definitions: Definition[], tableHead = ""): Block[] {
  // As behind code that is still being written.
  if (!text) return [];
  const code = readCode(text);
  if (code) return [code, ...blocksIn(text.slice(code.source.length), definitions)];
  return splitAtExcess(text).flatMap(({ source, isExcess }, index) =>
    isExcess
      ? { source, tree: { type: "root", children: [plainParagraph(source)] } }
      : parseBlocks(source, definitions, index ? "" : tableHead),
  );
}

import { type Attrs, Mark, type Node } from "@tiptap/pm/model";
import type {
  Association,
  BlockContent,
  Html,
  ImageReference,
  Link,
  LinkReference,
  ListItem,
  Literal,
  PhrasingContent,
  Root,
  Table,
  TableCell,
  Text,
} from "mdast";
import { gfmTableToMarkdown } from "mdast-util-gfm-table";
import { defaultHandlers, type Handle, type Options, toMarkdown } from "mdast-util-to-markdown";
import { cjkFriendlyToMarkdown } from "mdast-util-to-markdown-cjk-friendly";
import { cjkFriendlyGfmStrikethroughToMarkdown } from "mdast-util-to-markdown-cjk-friendly-gfm-strikethrough";
import { tagsIn } from "@/renderer/kit/tags";
import { BARE_ADDRESS, findAddress } from "@/renderer/markdown/addresses";
import { splitAtFormulas, withoutStrokes } from "@/renderer/markdown/formulas";
import { hasKeptLines } from "@/renderer/markdown/lines";
import { normalizeEscapedMarkdownEmphasis } from "@/renderer/markdown/sourceText";
import { formatBilibiliToken } from "@/renderer/markdown/videos/bilibili";
import { MARK_OF_TAG } from "../nodes/source";
import { once } from "../once";
import { readBlocks } from "./readBlocks";

declare module "mdast" {
  interface PhrasingContentMap {
    signs: Signs;
  }
  interface RootContentMap {
    signs: Signs;
  }
}

const asWritten = (value: string): Html => ({ type: "html", value });
const plain = (value: string): Text => ({ type: "text", value });

/** What means something only without escapes. Unlike HTML it can begin a line among words. */
interface Signs extends Literal {
  type: "signs";
}

const asSigns = (value: string): Signs => ({ type: "signs", value });

const NOTE = /(\[\^[^\]\s]+\])/;

/** Cuts out formulas and references to notes, which mean something only without escapes. */
function partsOf(text: string) {
  return splitAtFormulas(text)
    .flatMap((part, index) =>
      index % 2 === 1
        ? { part, isMarkup: true }
        : part.split(NOTE).map((part, index) => ({ part, isMarkup: index % 2 === 1 })),
    )
    .filter(({ part }) => part !== "");
}

/** A stretch of a line with the marks that are still to be written around it. */
interface Piece {
  /** Words as they are, any other content as the writer takes it. */
  content: string | PhrasingContent;
  marks: readonly Mark[];
}

export const isList = ({ type }: Node) => type.name.endsWith("List");

const hasMark = ({ marks }: Node, name: string) => marks.some(({ type }) => type.name === name);

function pieceOf(node: Node, inOneLine: boolean): Piece {
  const marks = node.marks.filter(({ type }) => !["code", "source", "lineEnd"].includes(type.name));
  const has = (name: string) => hasMark(node, name);
  const text = node.text ?? "";
  if (node.type.name === "hardBreak") {
    if (inOneLine) return { content: asWritten("<br>"), marks };
    return { content: node.attrs.isLineEnd ? "\n" : { type: "break" }, marks };
  }
  if (node.type.name === "inlineImage") return { content: imageOf(node), marks };
  if (has("code")) return { content: { type: "inlineCode", value: text }, marks };
  if (has("source")) return { content: asWritten(text), marks };
  return { content: has("lineEnd") && text === " " ? "\n" : text, marks };
}

/** Code goes on as one, and a formula over the end of a line. */
function join(one: Piece["content"], next: Piece["content"]) {
  if (typeof one === "string") return typeof next === "string" ? one + next : null;
  if (one.type !== "inlineCode" || typeof next === "string" || next.type !== one.type) return null;
  return { ...one, value: one.value + next.value };
}

function piecesOf(nodes: readonly Node[], inOneLine: boolean) {
  const pieces: Piece[] = [];
  for (const piece of nodes.map((node) => pieceOf(node, inOneLine))) {
    const last = pieces.at(-1);
    const joined =
      last && Mark.sameSet(last.marks, piece.marks) && join(last.content, piece.content);
    if (joined) last.content = joined;
    else pieces.push(piece);
  }
  return pieces;
}

function phrasingOf({ content }: Piece): PhrasingContent[] {
  if (typeof content !== "string") return [content];
  return partsOf(content).map(({ part, isMarkup }) => (isMarkup ? asSigns(part) : plain(part)));
}

/** Cuts off what would have to be written as a character reference at the end of bold words. */
function takeBlank(node: PhrasingContent | undefined, blank: RegExp) {
  const found = node?.type === "text" ? (blank.exec(node.value)?.[0] ?? "") : "";
  if (node?.type === "text") node.value = node.value.replace(blank, "");
  return found;
}

/** The names by which it refers to its target, unless it has been given another one. */
const referenceOf = ({ reference }: Attrs, address: string): Association | null =>
  reference?.address === address ? reference.names : null;

const EMPHASES = { bold: "strong", italic: "emphasis", strike: "delete" } as const;

function wrap({ type, attrs }: Mark, children: PhrasingContent[]): PhrasingContent[] {
  const [tag] = Object.keys(MARK_OF_TAG).filter((tag) => MARK_OF_TAG[tag] === type.name);
  if (tag) return [asWritten(`<${tag}>`), ...children, asWritten(`</${tag}>`)];
  if (type.name === "link") {
    const names = referenceOf(attrs, attrs.href);
    if (names) return [{ type: "linkReference", ...names, children } as LinkReference];
    return [{ type: "link", url: attrs.href ?? "", title: attrs.title, children } as Link];
  }
  const before = takeBlank(children[0], /^\s+/);
  const after = takeBlank(children.at(-1), /\s+$/);
  const words = children.filter((child) => child.type !== "text" || child.value !== "");
  const emphasis = {
    type: EMPHASES[type.name as keyof typeof EMPHASES],
    children: words,
  } as PhrasingContent;
  return [plain(before), ...(words.length > 0 ? [emphasis] : []), plain(after)];
}

const isBreak = (piece?: Piece) =>
  typeof piece?.content === "object" && piece.content.type === "break";

/** No mark begins or ends there: next to a blank its signs would be read as letters. */
const isBlank = (piece: Piece) =>
  isBreak(piece) || (typeof piece.content === "string" && piece.content.trim() === "");

/** Where a mark ends that has begun with the piece at `start`. */
function endOfMark(mark: Mark, pieces: Piece[], start: number) {
  let end = start;
  for (let next = start; next < pieces.length; next++) {
    const piece = pieces[next] as Piece;
    if (!mark.isInSet(piece.marks)) break;
    if (!isBlank(piece)) end = next + 1;
  }
  return end;
}

/** Sets the marks into each other, the one that goes on longest outermost. */
function nest(pieces: Piece[]): PhrasingContent[] {
  const nodes: PhrasingContent[] = [];
  for (let start = 0, end = 0; start < pieces.length; start = end) {
    const first = pieces[start] as Piece;
    let outer: Mark | undefined;
    end = start + 1;
    for (const mark of isBlank(first) ? [] : first.marks) {
      const endOfThis = endOfMark(mark, pieces, start);
      if (!outer || endOfThis > end) [outer, end] = [mark, endOfThis];
    }
    const within = pieces.slice(start, end).map(({ content, marks }) => ({
      content,
      marks: marks.filter((mark) => mark !== outer && !(outer && mark.eq(outer))),
    }));
    nodes.push(...(outer ? wrap(outer, nest(within)) : phrasingOf(first)));
  }
  return nodes;
}

/** Dollars in several pieces would enclose a formula with all that stands between them. */
function escapeDollars(pieces: Piece[]): Piece[] {
  const hasDollar = ({ content }: Piece) =>
    typeof content === "string"
      ? partsOf(content).some(({ part, isMarkup }) => !isMarkup && part.includes("$"))
      : content.type === "inlineCode" && content.value.includes("$");
  if (pieces.filter(hasDollar).length < 2) return pieces;
  return pieces.flatMap((piece) => {
    if (typeof piece.content !== "string" || !hasDollar(piece)) return piece;
    return partsOf(piece.content)
      .flatMap(({ part, isMarkup }) => (isMarkup ? part : part.split(/(\$)/)))
      .filter((part) => part !== "")
      .map((part) => ({ ...piece, content: part === "$" ? asSigns("\\$") : part }));
  });
}

const isLineEnd = (node: Node) =>
  node.type.name === "hardBreak" || (node.text === " " && hasMark(node, "lineEnd"));

/**
 * An edit may have changed how the ends of lines are read. Lines that would now run together end with
 * a sign of their own, and those that would now part go on, in Chinese without a blank.
 */
function endLines(block: Node, inOneLine: boolean): readonly Node[] {
  const { children } = block;
  const areKept = children.some(isLineEnd) && hasKeptLines(writeInline(block));
  const isHtml = children.some((node) => hasMark(node, "source"));
  return children.flatMap((node, index): Node | readonly Node[] => {
    const { type, text, marks, attrs } = node;
    const lineBreak = type.schema.node("hardBreak", null, [], marks);
    // A line without words ends with a sign in any case.
    const isBelowBreak = children[index - 1]?.type.name === "hardBreak";
    if (attrs.isLineEnd) return index > 0 && (!areKept || isBelowBreak) ? lineBreak : node;
    const end = marks.find(({ type }) => type.name === "lineEnd");
    if (end && (areKept || inOneLine)) {
      return text === " " && !end.attrs.isSeen ? [] : node.mark(end.removeFromSet(marks));
    }
    // A block of code that has become words keeps its lines.
    if (!text?.includes("\n") || isHtml) return node;
    const lines = text.split("\n").map((line) => (line ? [type.schema.text(line, marks)] : []));
    return lines.flatMap((line, index) => (index > 0 ? [lineBreak, ...line] : line));
  });
}

/** The words of a block with the signs around them, which count for the length of its lines. */
function writeInline({ children }: Node) {
  const phrasing = nest(piecesOf(children, false));
  return toMarkdown({ type: "paragraph", children: phrasing }, options).trim();
}

function inlineOf(block: Node, inOneLine = false) {
  const pieces = escapeDollars(piecesOf(endLines(block, inOneLine), inOneLine));
  // Blanks at the beginning of a line would take the text into code, out of its list or apart.
  pieces.forEach((piece, index) => {
    if (typeof piece.content !== "string" || (index > 0 && !isBreak(pieces[index - 1]))) return;
    piece.content = piece.content.replace(/^[ \t\n]+/, "");
  });
  // At the end a break would be read as its own sign.
  const end = pieces.findLastIndex((piece) => !isBlank(piece)) + 1;
  return nest(pieces.slice(0, end)).filter((node) => node.type !== "text" || node.value !== "");
}

function imageOf({ attrs }: Node): PhrasingContent {
  const names = referenceOf(attrs, attrs.src);
  if (names) return { type: "imageReference", ...names, alt: attrs.alt } as ImageReference;
  return { type: "image", url: attrs.src ?? "", alt: attrs.alt, title: attrs.title };
}

const itemOf = once((item: Node): ListItem => {
  const children = blocksOf(item);
  if (item.type.name === "taskItem") {
    const [first] = children;
    const box = asWritten(item.attrs.checked ? "[x] " : "[ ] ");
    if (first?.type === "paragraph") first.children.unshift(box);
    // Without anything behind it, it would be no box.
    else children.unshift({ type: "paragraph", children: [box, asWritten("&#x20;")] });
  }
  return { type: "listItem", spread: item.attrs.spread, children };
});

/** A cell has room for one line. */
function cellOf(cell: Node): TableCell {
  const { schema } = cell.type;
  const words = cell.children.flatMap((block, index) => [
    ...(index > 0 ? [schema.node("hardBreak")] : []),
    ...(block.type.name === "image" ? [schema.node("inlineImage", block.attrs)] : block.children),
  ]);
  return { type: "tableCell", children: inlineOf(schema.node("paragraph", null, words), true) };
}

function tableOf(table: Node): BlockContent {
  return {
    type: "table",
    align: table.firstChild?.children.map((cell) => cell.attrs.align),
    children: table.children.map((row) => ({
      type: "tableRow",
      children: row.children.map(cellOf),
    })),
  };
}

function blocksOf(parent: Node) {
  return parent.children
    .map(blockOf)
    .filter((block) => block.type !== "paragraph" || block.children.length > 0);
}

/** HTML with which a block begins takes in all that follows it, as it is written. */
function sourceOf(block: Node) {
  const { firstChild } = block;
  if (!firstChild || !hasMark(firstChild, "source")) return undefined;
  if (block.children.some(({ type }) => type.name === "inlineImage")) return undefined;
  const source = block.textBetween(0, block.content.size, null, "\n");
  const [read, ...others] = readBlocks(source, false);
  return read?.content.type === "sourceBlock" && others.length === 0 ? source : undefined;
}

function blockOf(block: Node): BlockContent {
  const { attrs, textContent } = block;
  switch (block.type.name) {
    case "heading":
      return { type: "heading", depth: attrs.level, children: inlineOf(block, true) };
    case "blockquote":
      return { type: "blockquote", children: blocksOf(block) };
    case "bulletList":
    case "taskList":
    case "orderedList":
      return {
        type: "list",
        ordered: block.type.name === "orderedList" || typeof attrs.start === "number",
        start: attrs.start,
        spread: attrs.spread,
        children: block.children.map(itemOf),
      };
    case "table":
      return tableOf(block);
    case "codeBlock": {
      const [lang, ...meta] = (attrs.language ?? "").split(" ");
      return { type: "code", lang, meta: meta.join(" "), value: textContent };
    }
    case "horizontalRule":
      return { type: "thematicBreak" };
    case "sourceBlock":
      return asWritten(attrs.isFormula ? `$$\n${textContent}\n$$` : textContent);
    case "bilibiliEmbed":
      return asWritten(attrs.bvid ? formatBilibiliToken(attrs.label, attrs.bvid) : "");
    case "image":
      return { type: "paragraph", children: [imageOf(block)] };
    default: {
      const source = sourceOf(block);
      return source ? asWritten(source) : { type: "paragraph", children: inlineOf(block) };
    }
  }
}

/** What the writer escapes although nothing in our dialect begins there, and blanks at line ends. */
const NEEDLESS = [
  /(?<!\\)&#x(?:20|9);/g,
  /\\(?=&(?!#?\w+;))/g,
  /(?<=[^~])\\(?=~[^~\\])/g,
  /\\(?=\[[^[\]\\\n]{2,}\](?![[(:]))/g,
  /\\(?=\[$)/gm,
  /(?<!\\)\\(?=(?:#+|=+)[^#=\s])/g,
];

/** Words in angle brackets that are no tags need no escape. */
const writeWords = (escaped: string, words: string) => (tagsIn(words).length > 0 ? escaped : words);

/** Addresses have no escapes, and take in whatever follows them without a blank. */
const writeAddress = (after: string) => (written: string, place: number, text: string) => {
  // A last one belongs to the sign behind them.
  const [, nextEscape = ""] = /^(?:[^\\]|\\.)*(\\?)$/.exec(written) ?? [];
  const words = written.replace(/\\([!-/:-@[-`{-~]|$)/g, "$1");
  const address = findAddress(words);
  if (!address) return written;
  const isAtEnd = place + written.length === text.length;
  if (!nextEscape && (!isAtEnd || /^(?:\s|$)/.test(after))) return words;
  const link = /^w/i.test(address) ? `[${address}](http://${address})` : `<${address}>`;
  return link + words.slice(address.length) + nextEscape;
};

const writeText: Handle = (node: Text, _parent, state, info) => {
  const withNext = NEEDLESS.reduce(
    (text, needless) => text.replace(needless, ""),
    state.safe(node.value, info) + info.after,
  );
  const text = withNext
    .slice(0, withNext.length - info.after.length)
    .replace(/(?<!\\)\\(<\/?[a-z][\w-]*[\s,/>])/gi, writeWords);
  if (state.stack.some((construct) => ["label", "autolink"].includes(construct))) return text;
  return text.replace(BARE_ADDRESS, writeAddress(info.after));
};

const BARE =
  /^(?:(?:https?:\/\/|www\.)[^\s<>]*[\p{L}\p{N}_/=#%&-]|[\w.+-]+@[\w-]+(?:\.[a-z]+)+)$/iu;

/** An address that was not set in brackets needs none between blanks. */
const writeLink: Handle = (node: Link, parent, state, info) => {
  const [words] = node.children;
  const text = words?.type === "text" ? words.value : "";
  const isBare = ["", "http://", "mailto:"].some((scheme) => node.url === scheme + text);
  const isFree = /(?:^|[\s(])$/.test(info.before) && /^(?:\s|$)/.test(info.after);
  if (isBare && isFree && !node.title && BARE.test(text)) return text;
  // Between angle brackets no host has an underscore.
  if (/^mailto:.*@.*_/.test(node.url) && isBare) return `[${text}](${node.url})`;
  return defaultHandlers.link(node, parent, state, info);
};

const writeSigns: Handle = ({ value }: Signs, _parent, { stack }) =>
  stack.includes("tableCell") && value.startsWith("$") ? withoutStrokes(value) : value;

const tables = gfmTableToMarkdown();
const friendly = cjkFriendlyToMarkdown();

const lineOf = (cells: string[]) =>
  `|${cells.map((cell) => (cell ? ` ${cell} |` : " |")).join("")}`;

/** Some readers ask for three dashes under a head. */
const RULES = { left: ":---", center: ":---:", right: "---:" };

const writeTable: Handle = (table: Table, _parent, state, info) => {
  const [head = "", ...rows] = table.children.map((row) =>
    lineOf(row.children.map((cell) => state.handle(cell, row, state, info))),
  );
  const rule = lineOf((table.align ?? []).map((side) => (side ? RULES[side] : "---")));
  return [head, rule, ...rows].join("\n");
};

const options: Options = {
  listItemIndent: "one",
  // Its lines would go on with the last item of a list above it, and words below it with its rows.
  join: [
    (above, block) =>
      above.type === "table" || (block.type === "table" && above.type !== "paragraph")
        ? 1
        : undefined,
  ],
  extensions: [tables, friendly, cjkFriendlyGfmStrikethroughToMarkdown()],
  handlers: {
    text: writeText,
    // Words right before it are told with which sign it begins.
    link: Object.assign(writeLink, { peek: defaultHandlers.link.peek }),
    signs: writeSigns,
    paragraph: once(friendly.handlers?.paragraph as Handle),
    table: writeTable,
  },
};

/** Writes a block of the editor as markdown, in the dialect of all other views. */
export function writeNode(block: Node) {
  const marker = block.attrs.marker ?? "";
  const bullet = /[-*+]/.test(marker) ? marker : "-";
  // By itself, a table would end marked Chinese words as if they were English.
  const text: Root = { type: "root", children: [blockOf(block)] };
  const written = toMarkdown(text, {
    ...options,
    bullet,
    // Right behind the sign of an item, a line of the same ones would go on with it.
    rule: bullet === "-" && isList(block) ? "*" : "-",
    bulletOrdered: marker === ")" ? ")" : ".",
  });
  return normalizeEscapedMarkdownEmphasis(written.replace(/\n$/, ""));
}

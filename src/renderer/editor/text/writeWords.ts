import { type Attrs, Mark, type Node } from "@tiptap/pm/model";
import type {
  Association,
  ImageReference,
  Link,
  LinkReference,
  PhrasingContent,
  Text,
} from "mdast";
import { toMarkdown } from "mdast-util-to-markdown";
import { splitAtFormulas } from "@/renderer/markdown/formulas";
import { hasKeptLines } from "@/renderer/markdown/lines";
import { MARK_OF_TAG } from "../nodes/source";
import { asSigns, asWritten, markdownForm } from "./markdownForm";

const plain = (value: string): Text => ({ type: "text", value });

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

export const hasMark = ({ marks }: Node, name: string) =>
  marks.some(({ type }) => type.name === name);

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

/** Code is written as one, and a formula may go on in the next line; null for what stays apart. */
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

/** Cuts blanks off the words within a mark, whose signs markdown knows only right beside letters. */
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
  return toMarkdown({ type: "paragraph", children: phrasing }, markdownForm).trim();
}

/** The words of a block as markdown has them; `inOneLine` where it has room for no more. */
export function wordsOf(block: Node, inOneLine = false) {
  const pieces = escapeDollars(piecesOf(endLines(block, inOneLine), inOneLine));
  // Blanks at the beginning of a line would take the text into code, out of its list or apart.
  pieces.forEach((piece, index) => {
    if (typeof piece.content !== "string" || (index > 0 && !isBreak(pieces[index - 1]))) return;
    piece.content = piece.content.replace(/^[ \t\n]+/, "");
  });
  // At the end a break would be read as its own sign, and "#" before a blank as the end of a heading.
  const end = pieces.findLastIndex((piece) => !isBlank(piece)) + 1;
  const last = pieces[end - 1];
  if (typeof last?.content === "string") last.content = last.content.replace(/[ \t\n]+$/, "");
  return nest(pieces.slice(0, end)).filter((node) => node.type !== "text" || node.value !== "");
}

export function imageOf({ attrs }: Node): PhrasingContent {
  const names = referenceOf(attrs, attrs.src);
  if (names) return { type: "imageReference", ...names, alt: attrs.alt } as ImageReference;
  return { type: "image", url: attrs.src ?? "", alt: attrs.alt, title: attrs.title };
}

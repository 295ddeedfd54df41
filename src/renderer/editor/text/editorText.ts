import type { Node, Schema } from "@tiptap/pm/model";
import { splitAgentMetaAppendix } from "@/renderer/client/events/eventPreview";
import { normalizeEscapedMarkdownEmphasis } from "@/renderer/markdown/sourceText";
import { normalizeDocumentBodyForEditor } from "../documentBody";
import { readBlocks } from "./readBlocks";
import { writeNode } from "./writeNode";

interface WrittenBlock {
  text: string;
  /** Which of the blocks that were read it is; none for an added one. */
  place?: number;
  isAsRead: boolean;
}

const BLANK_LINE = /\n[ \t]*\n/;
const LEADING_BLANK_LINES = /^(?:[ \t]*\n)*/;

/** What begins a block also right below words. An underlined heading would take them in. */
const INTERRUPTING = /^ {0,3}(?:#{1,6}\s|```|~~~|>|[-*+][ \t]+\S)/;

/** Whether two blocks stay two when no empty line parts them. */
function stayApart({ type: { name: before } }: Node, { type: { name: after } }: Node, text = "") {
  if (["heading", "codeBlock", "horizontalRule"].includes(before)) return true;
  return before !== after && before !== "sourceBlock" && INTERRUPTING.test(text);
}

const widthOf = (start: RegExp, text: string) =>
  start.exec(text)?.[0].replaceAll("\t", "    ").length ?? 0;

/** Whether a text is indented so far that it would belong to an item of the list above it. */
function isWithinItem(text: string, list: string) {
  const item = widthOf(/^[ \t]*(?:[-*+]|\d+[.)])(?:[ \t]+|(?=\n)|$)/, list);
  return item > 0 && widthOf(/^[ \t]*/, text) >= item;
}

const isEmptyLine = ({ type, childCount }: Node) => type.name === "paragraph" && childCount === 0;

/** Whether the numbers of a list do not go on from those right above it. */
const beginsAnew = (list: Node, above: Node | undefined) =>
  list.type.name === "orderedList" &&
  list.type === above?.type &&
  list.attrs.start !== above.attrs.start + above.childCount;

const numberSignOf = (text: string) => /^ *\d+([.)])/.exec(text)?.[1];

/** With the same sign as the one above it would be read as its end. */
function writeSecondList(list: Node, text: string, signAbove: string | undefined) {
  if (numberSignOf(text) !== signAbove) return text;
  const marker = signAbove === "." ? ")" : ".";
  return writeNode(list.type.create({ ...list.attrs, marker }, list.content));
}

/** Code or a comment without its end would take in everything below it. */
const isClosed = (source: string) => readBlocks(`${source}\n\n.`, false).at(-1)?.source === ".";

/** The form in which an editor gives a text back that nobody has touched. */
export function asEditorText(value: string) {
  const { body, appendix } = splitAgentMetaAppendix(value);
  return normalizeDocumentBodyForEditor(body) + appendix;
}

/**
 * The text of an editor. It remembers how every block was written, so that an edit changes the
 * blocks that it touches and nothing else.
 */
export function createEditorText(schema: Schema) {
  let blocks: Node[] = [];
  /** What stands before each block, and after the last one. */
  let gaps = [""];
  /** The editor keeps the blocks that an edit leaves alone as the same objects. */
  let written = new WeakMap<Node, WrittenBlock>();
  /** The last block if its end is missing. */
  let unclosed: WrittenBlock | undefined;
  let appendix = "";

  function read(value: string): Node {
    const text = splitAgentMetaAppendix(asEditorText(value));
    appendix = text.appendix;
    blocks = [];
    gaps = [""];
    written = new WeakMap();
    const withVideos = "bilibiliEmbed" in schema.nodes;
    for (const { content, source } of readBlocks(text.body, withVideos)) {
      const lines = source.replace(/[ \t\n]+$/, "");
      const [above = ""] = LEADING_BLANK_LINES.exec(lines) ?? [];
      const block = schema.nodeFromJSON(content);
      written.set(block, {
        text: lines.slice(above.length),
        place: blocks.push(block) - 1,
        isAsRead: true,
      });
      gaps[gaps.length - 1] += above;
      gaps.push(source.slice(lines.length));
    }
    const last = blocks.length > 0 ? written.get(blocks.at(-1) as Node) : undefined;
    unclosed = last && !isClosed(last.text) ? last : undefined;
    return schema.topNodeType.createAndFill(null, blocks) as Node;
  }

  function writeAgain(block: Node) {
    const text = writeNode(block);
    if (block.type.name === "sourceBlock" && block.childCount > 0 && !isClosed(text)) {
      return writeNode(schema.node("paragraph", null, schema.text(block.textContent)));
    }
    return normalizeEscapedMarkdownEmphasis(text);
  }

  function writeBlock(block: Node, place: number | undefined): WrittenBlock {
    const known = place === undefined ? undefined : written.get(blocks[place] as Node);
    const text = writeAgain(block);
    // A list that moves to the margin would take in what stands as far from it below. A text that is
    // opened has its numbered ones there.
    const [indent = ""] = /^ {1,3}(?=[-+*\d])/.exec(known?.text ?? "") ?? [];
    const isNumbered = block.type.name === "orderedList";
    return { text: isNumbered ? text : text.replace(/^(?=.)/gm, indent), place, isAsRead: false };
  }

  /** Whether two blocks stand below each other as they have been read. */
  function areAsRead(before: Node, after: Node) {
    const [first, second] = [written.get(before), written.get(after)];
    return first?.isAsRead && second?.isAsRead && second.place === (first.place ?? -2) + 1;
  }

  function gapBetween(before: Node, after: Node) {
    const first = written.get(before);
    const second = written.get(after);
    const place = first?.place === undefined ? second?.place : first.place + 1;
    const gap = place && place < blocks.length ? (gaps[place] ?? "") : "\n\n";
    if (areAsRead(before, after)) return gap;
    const areNeighbours = first?.place !== undefined && second?.place === place;
    if (areNeighbours && !gap.includes("\n")) return gap;
    return BLANK_LINE.test(gap) || stayApart(before, after, second?.text) ? gap : "\n\n";
  }

  /** Writes those of the `lines` that are new, each in place of the one that stood there. */
  function writeBlocks(lines: Node[]) {
    const taken = new Set(lines.map((block) => written.get(block)?.place));
    let next = 0;
    const isFree = (place: number) => place < blocks.length && !taken.has(place);
    /** An edit that was taken back gives the same block as another object. */
    function findAsRead(block: Node) {
      const isIt = (place: number) => isFree(place) && blocks[place]?.eq(block);
      const place = isIt(next) ? next : blocks.findIndex((_, place) => isIt(place));
      return written.get(blocks[place] as Node);
    }
    return lines.map((block) => {
      const entry =
        written.get(block) ??
        findAsRead(block) ??
        writeBlock(block, isFree(next) ? next : undefined);
      written.set(block, entry);
      taken.add(entry.place);
      if (entry.place !== undefined) next = entry.place + 1;
      return { block, entry };
    });
  }

  function write(doc: Node) {
    // A link without words looks like one.
    const lines = doc.children.filter((block) => !isEmptyLine(block) || written.get(block)?.text);
    let text = "";
    let last: Node | undefined;
    let lastText = "";
    /** The beginning of a formula that has no end yet. */
    let openFormula = -1;
    for (const { block, entry } of writeBlocks(lines)) {
      if (entry.text === "") continue;
      let own = entry.text;
      if (beginsAnew(block, last)) own = writeSecondList(block, own, numberSignOf(lastText));
      const isAsRead = last && lastText === written.get(last)?.text && areAsRead(last, block);
      const isTakenIn = !isAsRead && isWithinItem(own, lastText);
      if (isTakenIn || (entry === unclosed && block !== lines.at(-1))) own = writeAgain(block);
      text += (last ? gapBetween(last, block) : gaps[0]) + own;
      if (block.type.name === "paragraph" && /^\$\$+$/.test(own)) {
        openFormula = openFormula < 0 ? text.length - own.length : -1;
      }
      last = block;
      lastText = own;
    }
    if (!last) return appendix;
    // It would take in everything below it.
    if (openFormula >= 0) text = `${text.slice(0, openFormula)}\\${text.slice(openFormula)}`;
    text += gaps.at(-1);
    return appendix && !text.endsWith("\n") ? `${text}\n\n${appendix}` : text + appendix;
  }

  return { read, write };
}

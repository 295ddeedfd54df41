import type { Node, Schema } from "@tiptap/pm/model";
import { splitAgentMetaAppendix } from "@/renderer/client/events/eventPreview";
import { normalizeDocumentBodyForEditor } from "../documentBody";
import { isList } from "../nodes/lists";
import {
  beginsAnew,
  endCode,
  isClosed,
  isTakenIn,
  numberSignOf,
  stayApart,
  unindent,
} from "./blocksApart";
import { readBlocks } from "./readBlocks";
import { writeNode } from "./writeNode";
import { rememberParts, splitLines, writeParts } from "./writeParts";

interface WrittenBlock {
  text: string;
  /** Its index among the blocks as they were read; none for an added one. */
  place?: number;
  isAsRead: boolean;
}

const BLANK_LINE = /\n[ \t]*\n/;

const isEmptyLine = ({ type, childCount }: Node) => type.name === "paragraph" && childCount === 0;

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
  /** The line ends before each block, and those after the last one. */
  let gaps = [""];
  /** The editor keeps the blocks that an edit leaves alone as the same objects. */
  let written = new WeakMap<Node, WrittenBlock>();
  /** Whether the last block as it was read is closed, as code is by its second fence. */
  let isLastClosed: boolean | undefined;
  let appendix = "";

  function read(value: string): Node {
    const text = splitAgentMetaAppendix(asEditorText(value));
    appendix = text.appendix;
    blocks = [];
    gaps = [""];
    written = new WeakMap();
    const withVideos = "bilibiliEmbed" in schema.nodes;
    for (const { content, source, parts = [] } of readBlocks(text.body, withVideos)) {
      const { above, text, below } = splitLines(source);
      const block = schema.nodeFromJSON(content);
      rememberParts(block, parts);
      written.set(block, { text, place: blocks.push(block) - 1, isAsRead: true });
      gaps[gaps.length - 1] += above;
      gaps.push(below);
    }
    isLastClosed = undefined;
    return schema.topNodeType.createAndFill(null, blocks) as Node;
  }

  function writeAgain(block: Node, indent = "", last?: Node) {
    if (isList(block) || block.type.name === "table") return writeParts(block, indent, last);
    const text = writeNode(block);
    if (block.type.name === "sourceBlock" && block.childCount > 0 && !isClosed(text)) {
      return writeNode(schema.node("paragraph", null, schema.text(block.textContent)));
    }
    return text;
  }

  /** Writes a block that is new in place of the one that stood there. */
  function writeBlock(block: Node, last: Node | undefined) {
    // Without its indent, a list would take in an indented block below it. Numbered lists have lost
    // theirs already when the text was opened.
    const known = last && block.type.name !== "orderedList" ? written.get(last) : undefined;
    const [indent] = /^ {1,3}(?=[-+*\d])/.exec(known?.text ?? "") ?? [];
    return writeAgain(block, indent, last);
  }

  /** Writes a block that now stands below `above`, so that it does not become a part of that one. */
  function writeBelow(above: Node, aboveText: string, block: Node, text: string) {
    const own = isTakenIn(text, above, aboveText)
      ? (unindent(text, block) ?? writeAgain(block))
      : text;
    const sign = numberSignOf(own);
    if (!beginsAnew(block, above) || sign !== numberSignOf(aboveText)) return own;
    const marker = sign === "." ? ")" : ".";
    return writeParts(block.type.create({ ...block.attrs, marker }, block.content), "");
  }

  /** Whether a block that was the last one is not closed: then it would swallow what is below it now. */
  function isUnclosed({ text, place, isAsRead }: WrittenBlock) {
    if (!isAsRead || place !== blocks.length - 1) return false;
    isLastClosed ??= isClosed(text);
    return !isLastClosed;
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
    return BLANK_LINE.test(gap) || stayApart(before, after, second?.text) ? gap : "\n\n";
  }

  /** Finds the text of each of the `lines`: as it was read, or anew in place of what stood there. */
  function writeBlocks(lines: Node[]) {
    const taken = new Set<number | undefined>();
    for (const block of lines) {
      const entry = written.get(block);
      if (entry?.isAsRead) taken.add(entry.place);
    }
    const isFree = (place: number) => place < blocks.length && !taken.has(place);
    // An edit that was undone gives back an equal block, but as another object.
    let next = 0;
    for (const block of lines) {
      const isIt = (place: number) => isFree(place) && blocks[place]?.eq(block);
      if (!written.has(block)) {
        const place = isIt(next) ? next : blocks.findIndex((_, place) => isIt(place));
        const asRead = written.get(blocks[place] as Node);
        if (asRead) written.set(block, asRead);
        taken.add(asRead?.place);
      }
      next = (written.get(block)?.place ?? next - 1) + 1;
    }
    next = 0;
    return lines.map((block) => {
      let entry = written.get(block);
      if (!entry?.isAsRead) {
        const place = isFree(next) ? next : undefined;
        const text = entry?.text ?? writeBlock(block, blocks[place ?? -1]);
        entry = { text, place, isAsRead: false };
        written.set(block, entry);
        taken.add(place);
      }
      if (entry.place !== undefined) next = entry.place + 1;
      return { block, entry };
    });
  }

  function write(doc: Node) {
    // Empty lines are not written, but a link without words is, and looks the same.
    const lines = doc.children.filter((block) => !isEmptyLine(block) || written.get(block)?.text);
    let text = "";
    let last: Node | undefined;
    let lastText = "";
    /** The beginning of a formula that has no end yet. */
    let openFormula = -1;
    for (const { block, entry } of writeBlocks(lines)) {
      if (entry.text === "") continue;
      let own = entry.text;
      const isAsRead = last && lastText === written.get(last)?.text && areAsRead(last, block);
      if (block !== lines.at(-1) && isUnclosed(entry)) own = endCode(own) ?? writeAgain(block);
      else if (last && !isAsRead) own = writeBelow(last, lastText, block, own);
      text += (last ? gapBetween(last, block) : gaps[0]) + own;
      if (block.type.name === "paragraph" && /^\$\$+$/.test(own)) {
        openFormula = openFormula < 0 ? text.length - own.length : -1;
      }
      last = block;
      lastText = own;
    }
    if (!last) return appendix;
    // Without its second half, it would make a formula of everything below it.
    if (openFormula >= 0) text = `${text.slice(0, openFormula)}\\${text.slice(openFormula)}`;
    text += gaps.at(-1);
    return appendix && !text.endsWith("\n") ? `${text}\n\n${appendix}` : text + appendix;
  }

  return { read, write };
}

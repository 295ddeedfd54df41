import type { Node } from "@tiptap/pm/model";
import { isList } from "../nodes/lists";
import { readBlocks } from "./readBlocks";
import { numberOf } from "./writeParts";

// What keeps blocks apart that stand below each other.

/** Begins a block even right below a paragraph. An underlined heading does not: it takes that in. */
const INTERRUPTING = /^ {0,3}(?:#{1,6}\s|```|~~~|>|(?:[-*+]|1[.)])[ \t]+\S)/;

/** Whether two blocks stay two when no empty line parts them. */
export function stayApart(
  { type: { name: before } }: Node,
  { type: { name: after } }: Node,
  text = "",
) {
  if (["heading", "codeBlock", "horizontalRule"].includes(before)) return true;
  // Right below an item or a quote, the head of a table would go on with their words.
  if (after === "table") return before === "paragraph";
  return before !== after && before !== "sourceBlock" && INTERRUPTING.test(text);
}

const widthOf = (blanks: string) => blanks.replaceAll("\t", "    ").length;

const NOTE = /^\[\^[^\]\n]+\]:/;

/** Whether a text is indented so far that it would belong to the note or the list above it. */
export function isTakenIn(text: string, above: Node, aboveText: string) {
  const [indent] = /^[ \t]+/.exec(text) ?? [];
  if (!indent || !(isList(above) || NOTE.test(aboveText))) return false;
  const markers = aboveText.match(/^[ \t]*(?:[-*+]|\d+[.)])(?:[ \t]+|$)/gm) ?? [];
  return [...markers, "    "].some((marker) => widthOf(marker) <= widthOf(indent));
}

/** Moves a block to the margin, unless its indent makes it code or its items are indented unevenly. */
export function unindent(text: string, block: Node) {
  const [indent] = /^ {1,3}(?=\S)/.exec(text) ?? [];
  const standsApart = (line: string) => line.trim() !== "" && !line.startsWith(indent ?? "");
  if (!indent || (isList(block) && text.split("\n").some(standsApart))) return undefined;
  return text.replace(new RegExp(`^ {1,${indent.length}}`, "gm"), "");
}

/** Whether the numbers of a list do not go on from those right above it. */
export const beginsAnew = (list: Node, above: Node) =>
  list.type.name === "orderedList" &&
  list.type === above.type &&
  numberOf(list, 0) !== numberOf(above, above.childCount);

export const numberSignOf = (text: string) => /^ *\d+([.)])/.exec(text)?.[1];

/** Code or a comment without its end would take in everything below it. */
export const isClosed = (source: string) => readBlocks(`${source}\n\n.`).at(-1)?.source === ".";

/** Ends code as it has begun. */
export function endCode(text: string) {
  const [, fence] = /^ *(`{3,}|~{3,})/.exec(text) ?? [];
  return fence && `${text}\n${fence}`;
}

import type { Node } from "@tiptap/pm/model";
import { writeNode } from "./writeNode";

/** An item of a list or a row of a table as it stands in the text. */
interface WrittenPart {
  text: string;
  /** The number of an item by its place, whatever stands in the text. */
  number: number | null;
  /** What parts it from the next one; none for an added or the last one. */
  gap?: string;
}

/** An edit keeps the parts that it leaves alone as the same objects. */
const written = new WeakMap<Node, WrittenPart>();

/** A block, an item or a row without the empty lines around it, which part it from others. */
export function splitLines(source: string) {
  const [lines = ""] = /^[\s\S]*[^ \t\n]/.exec(source) ?? [];
  const [above = ""] = /^(?:[ \t]*\n)*/.exec(lines) ?? [];
  return { above, text: lines.slice(above.length), below: source.slice(lines.length) };
}

export function rememberParts(block: Node, sources: string[]) {
  for (const [index, source] of sources.entries()) {
    const { text, below } = splitLines(source);
    const gap = index < sources.length - 1 ? below : undefined;
    written.set(block.child(index), { text, number: numberOf(block, index), gap });
  }
}

function findWritten(part: Node, last: Node | undefined) {
  // An edit that was taken back gives the same part as another object.
  const same = written.has(part) ? part : last?.children.find((known) => known.eq(part));
  return same && written.get(same);
}

/** The number of an item; null in a list without numbers. */
export function numberOf({ type, attrs }: Node, index: number) {
  const isNumbered = type.name === "orderedList" || typeof attrs.start === "number";
  return isNumbered ? (attrs.start ?? 1) + index : null;
}

/** The sign or number of an item, and the blanks around it. */
const MARKER = /^( *)([-*+]|\d+[.)])( {1,4}(?=\S)|(?=\s|$))/;

function markerOf({ attrs: { marker } }: Node, number: number | null) {
  if (number !== null) return number + (marker === ")" ? ")" : ".");
  return /^[-*+]$/.test(marker) ? marker : "-";
}

/** A part as it stands in the text, if it can go on so: an item with the number that it has by now. */
function keepPart(block: Node, index: number, indent: string, last: WrittenPart) {
  const { text } = last;
  // The head of a table has a second line.
  if (block.type.name === "table") return text.includes("\n") === (index === 0) ? text : undefined;
  const [, blanks, sign = ""] = MARKER.exec(text) ?? [];
  const number = numberOf(block, index);
  const marker = markerOf(block, number);
  if (blanks !== indent) return undefined;
  if (sign === marker || (number === last.number && sign.at(-1) === marker.at(-1))) return text;
  // All that an item holds stands as far from the margin as its first words.
  const staysInPlace = number !== null && sign.length === marker.length;
  return staysInPlace ? text.replace(sign, marker) : undefined;
}

function writePart(block: Node, index: number, indent: string, last: WrittenPart | undefined) {
  const start = numberOf(block, index);
  const text = writeNode(block.type.create({ ...block.attrs, start }, block.child(index)));
  if (block.type.name === "table") return index > 0 ? text.replace(/\n.*/, "") : text;
  // The words stay as far from the sign as they were.
  const [, , , blanks = " "] = MARKER.exec(last?.text ?? "") ?? [];
  return text
    .replace(/^(\S+) (?=\S)/, `$1${blanks || " "}`)
    .replace(/^(?=.)/gm, (_, place) => indent + (place > 0 ? blanks.slice(1) : ""));
}

/** Writes a list or a table; anew only those of its parts that are not as in the `last` one. */
export function writeParts(block: Node, indent: string, last?: Node) {
  const usualGap = block.attrs.spread ? "\n\n" : "\n";
  const lines = block.children.flatMap((part, index) => {
    const known = findWritten(part, last);
    // What stood there may have been a block of another kind.
    const partThere = last?.type === block.type ? (last.maybeChild(index) ?? last.lastChild) : null;
    const there = partThere ? written.get(partThere) : undefined;
    let text = known && keepPart(block, index, indent, known);
    if (text === undefined) {
      text = writePart(block, index, indent, there);
      written.set(part, { text, number: numberOf(block, index) });
    }
    return [text, known?.gap ?? there?.gap ?? usualGap];
  });
  return lines.slice(0, -1).join("");
}

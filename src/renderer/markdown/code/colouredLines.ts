import type { ElementContent } from "hast";
import { highlight, isColoured } from "./highlighter";

export type Nodes = ElementContent[];

/** The lines of a code that may still grow. What comes behind them changes the settled ones no more. */
export interface ColouredLines {
  code: string;
  language: string;
  lines: Nodes[];
  /** So many lines, which end there in the code. */
  settled: { count: number; length: number };
}

/** The nodes of each line; one that spans several lines stands in all of them. */
function linesOf(nodes: Nodes) {
  const lines: Nodes[] = [[]];
  for (const node of nodes) {
    let parts: Nodes = [];
    if (node.type === "element") {
      parts = linesOf(node.children).map((children) => ({ ...node, children }));
    } else if (node.type === "text") {
      parts = node.value.split("\n").map((value) => ({ type: "text", value }));
    }
    for (const [index, part] of parts.entries()) {
      if (index > 0) lines.push([]);
      lines.at(-1)?.push(part);
    }
  }
  return lines;
}

/** How many of the first lines, at most so many, can be read without the next one. */
function countWhole(nodes: Nodes, most: number) {
  let passed = 0;
  let whole = 0;
  for (const node of nodes) {
    const ends = linesOf([node]).length - 1;
    passed += ends;
    if (passed > most) break;
    // A comment or a text of several lines is one node.
    if (ends > 0 && node.type === "text") whole = passed;
  }
  return whole;
}

/** So much is coloured at once; more would hold up the page. */
const AT_ONCE = 6000;

/** Colours a code, or what has been added to it; null when it has no colours. */
export function continueColours(
  known: ColouredLines | null,
  code: string,
  language: string,
): ColouredLines | null {
  if (known?.code === code && known.language === language) return known;
  if (!isColoured(code, language)) return null;
  const isSame =
    known?.language === language && code.startsWith(known.code.slice(0, known.settled.length));
  let { count, length } = isSame ? known.settled : { count: 0, length: 0 };
  const lines = isSame ? known.lines.slice(0, count) : [];

  while (code.length - length > AT_ONCE) {
    const next = code.slice(length, length + AT_ONCE);
    const nodes = highlight(next, language);
    const nextLines = linesOf(nodes);
    const whole = countWhole(nodes, nextLines.length / 2);
    if (whole === 0) break;
    lines.push(...nextLines.slice(0, whole));
    count += whole;
    length += next.split("\n", whole).join("\n").length + 1;
  }
  lines.push(...linesOf(highlight(code.slice(length), language)));
  return { code, language, lines, settled: { count, length } };
}

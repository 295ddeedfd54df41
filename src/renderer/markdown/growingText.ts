import type { RootContent } from "mdast";
import {
  type Block,
  blocksIn,
  type Definition,
  definitionsOf,
  expectedNotes,
  usedDefinitions,
} from "./blocks";
import { showSources } from "./notes";
import { markUnclosedCode } from "./unclosedCode";
import { withoutGuesses } from "./unfinished";

/** A block that is parsed and drawn by itself. */
export interface Stretch extends Block {
  /** Its place in the text. */
  key: number;
  /** Of an item or a row: the place of the first of its list or table, and that item's number. */
  first?: { key: number; number: number };
}

/**
 * A text that is being written, as far as it has come. In markdown a new line can only change the
 * block at the end, so all others are read once.
 */
export interface GrowingText {
  source: string;
  isStreaming: boolean;
  stretches: Stretch[];
  /** What no later line can change: so many stretches, which end there in the source. */
  settled: { count: number; length: number; definitions: Definition[] };
  definitions: Definition[];
}

const nothing: GrowingText = {
  source: "",
  isStreaming: false,
  stretches: [],
  settled: { count: 0, length: 0, definitions: [] },
  definitions: [],
};

/** The lines with which the table of a row begins. */
function tableHeadOf({ whole, first }: Stretch, stretches: Stretch[]) {
  return (whole?.type === "table" && first && stretches[first.key]?.source) || "";
}

const ITEM = /^[ \t]*(?:[-+*]|\d{1,9}[.)])[ \t]+\S/;
const MARKER_AT_MOST = /^(?:[-+*]|\d{1,9}[.)]?)?$/;

/**
 * Where the lines end that cannot turn into something else. The last one may have only begun: "1"
 * can go on as an item or as a number, "#" below a paragraph as a heading or as a part of it.
 */
function endOfKnownLines(text: string) {
  const start = text.lastIndexOf("\n") + 1;
  const line = text.slice(start);
  const isAfterGap = /\n[ \t]*\n$/.test(text.slice(Math.max(0, start - 9), start));
  const isKnown = ITEM.test(line) || (isAfterGap && !MARKER_AT_MOST.test(line.trim()));
  return isKnown ? text.length : start;
}

/** Reads what may have changed. Its first block may be an item or a row of what has begun before. */
function readOpen(text: string, isStreaming: boolean, known: GrowingText) {
  const { count } = known.settled;
  const definitions = [...known.settled.definitions, ...(isStreaming ? expectedNotes(text) : [])];
  const before = known.stretches[count - 1];
  const isAfterGap = !before || /\n[ \t]*\n$/.test(before.source);
  const tableHead = isAfterGap ? "" : tableHeadOf(before, known.stretches);
  const shown = isStreaming ? withoutGuesses(text, tableHead !== "") : text;

  const open: Stretch[] = [];
  for (const block of blocksIn(shown, definitions, tableHead)) {
    const key = count + open.length;
    const previous = open.at(-1);
    // The first may go on with what has begun before.
    const candidate = previous ?? (tableHead ? before : known.stretches[key]);
    const isNext = previous
      ? previous.whole === block.whole
      : candidate?.whole?.type === block.whole?.type;
    const number = (block.whole?.type === "list" && block.whole.start) || 1;
    const first = (isNext && candidate?.first) || { key, number };
    open.push({ ...block, key, first: block.whole && first });
  }
  const last = open.at(-1);
  if (last) markUnclosedCode(last.tree.children[0], last.source);
  return open;
}

const LONGEST_FORMULA = 5000;

/** Whether a formula has begun behind the words of a block. It may go on below an empty line. */
const isFormulaOpen = ({ source, tree }: Stretch) =>
  tree.children[0]?.type === "paragraph" && (source.match(/\$\$|\\[[\]]/g)?.length ?? 0) % 2 === 1;

/** A block is settled once the next one has begun on a line that is known. */
function settledOf(open: Stretch[], knownEnd: number) {
  let end = 0;
  const next = open.findIndex((block, index) => {
    end += block.source.length;
    const isLast = index === open.length - 1;
    return isLast || end + (isFormulaOpen(block) ? LONGEST_FORMULA : 0) >= knownEnd;
  });
  return open.slice(0, Math.max(0, next));
}

function without(definitions: Definition[], others: Definition[]) {
  const sources = new Set(others.map(({ source }) => source));
  return definitions.filter(({ source }) => !sources.has(source));
}

/** Draws links to targets that have come after them, and what has no target after all. */
function withTargets(stretches: Stretch[], definitions: Definition[], known: Definition[]) {
  const changed = [...without(definitions, known), ...without(known, definitions)];
  if (changed.length === 0) return stretches;
  return stretches.map((stretch) => {
    if (usedDefinitions(stretch.source, changed).length === 0) return stretch;
    const isRow = stretch.first?.key !== stretch.key;
    const tableHead = isRow ? tableHeadOf(stretch, stretches) : "";
    const [again] = blocksIn(stretch.source, definitions, tableHead);
    return again ? { ...stretch, tree: again.tree } : stretch;
  });
}

function readOn(known: GrowingText, source: string, isStreaming: boolean): GrowingText {
  const { count, length } = known.settled;
  const text = source.slice(length);
  const open = readOpen(text, isStreaming, known);
  const nowSettled = settledOf(open, endOfKnownLines(text));
  const expected = isStreaming ? expectedNotes(source) : [];
  const before = known.settled.definitions;
  const definitions = [...before, ...without(open.flatMap(definitionsOf), before), ...expected];
  const settled = known.stretches.slice(0, count);
  return {
    source,
    isStreaming,
    stretches: [...withTargets(settled, definitions, known.definitions), ...open],
    settled: {
      count: count + nowSettled.length,
      length: nowSettled.reduce((end, block) => end + block.source.length, length),
      definitions: [...before, ...without(nowSettled.flatMap(definitionsOf), before)],
    },
    definitions,
  };
}

/** How much of a text is read at once; the parser is slower in long ones. */
const AT_ONCE = 4000;

/** The text with what has been added to it. One that goes on otherwise is read anew. */
export function continueText(
  previous: GrowingText | undefined,
  source: string,
  isStreaming: boolean,
): GrowingText {
  const isSame = previous && source.startsWith(previous.source.slice(0, previous.settled.length));
  let text = isSame ? previous : nothing;
  while (text.source !== source || text.isStreaming !== isStreaming) {
    // Of a long block more and more, since it is read from its beginning each time.
    const length = Math.max(AT_ONCE, text.source.length - text.settled.length);
    const lineEnd = source.indexOf("\n", text.source.length + length);
    text = readOn(text, lineEnd < 0 ? source : source.slice(0, lineEnd + 1), isStreaming);
  }
  return text;
}

/** What is drawn of a text. Only at its end it is known to which targets no link leads. */
export function drawnStretches({ stretches, isStreaming }: GrowingText) {
  if (isStreaming) return stretches;
  const blocks = stretches.map(({ tree }) => tree.children[0] as RootContent);
  const shown = showSources(blocks);
  if (shown === blocks) return stretches;
  return stretches.map((stretch, index): Stretch => {
    const block = shown[index] as RootContent;
    return block === blocks[index]
      ? stretch
      : { ...stretch, tree: { type: "root", children: [block] } };
  });
}

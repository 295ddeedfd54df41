import { type Block, readBlocks } from "./blocks";
import { markUnclosedDiagram } from "./diagrams/unclosedDiagram";

/** A block that is parsed and drawn by itself. */
export interface Stretch extends Block {
  /** Its place in the text. */
  key: number;
  /** Of an item: the place of the first item of its list, and that item's number. */
  first?: { key: number; number: number };
}

/**
 * A text that is being written, as far as it has come. In markdown a new line can only change the
 * block at the end, so all others are read once.
 */
export interface GrowingText {
  source: string;
  stretches: Stretch[];
  /** What no later line can change: so many stretches, which end there in the source. */
  settled: { count: number; length: number; definitions: string };
  /** The targets of links and notes that the text names elsewhere, as they are written. */
  definitions: string;
}

const nothing: GrowingText = {
  source: "",
  stretches: [],
  settled: { count: 0, length: 0, definitions: "" },
  definitions: "",
};

/** How a text refers to the target of a link or to a note; null for any other block. */
function labelOf({ tree }: Block) {
  const block = tree.children[0];
  if (block?.type === "definition") return `[${block.identifier}]`;
  return block?.type === "footnoteDefinition" ? `[^${block.identifier}]` : null;
}

const sourceOf = (blocks: Block[]) => blocks.map(({ source }) => source).join("");

/** Draws links and notes to targets that have come after them. */
function withTargets(stretch: Stretch, labels: (string | null)[], definitions: string): Stretch {
  const text = stretch.source.toLowerCase();
  if (!labels.some((label) => label && text.includes(label))) return stretch;
  const [again] = readBlocks(stretch.source, definitions);
  return again ? { ...stretch, tree: again.tree } : stretch;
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

/** Reads what may have changed. Its first block may be an item of a list that has begun before. */
function readOpen(text: string, { stretches, settled: { count, definitions } }: GrowingText) {
  const open: Stretch[] = [];
  for (const block of readBlocks(text, definitions)) {
    const key = count + open.length;
    const previous = open.at(-1);
    const isNextItem = !previous || previous.list === block.list;
    const first = (isNextItem && (previous ?? stretches[key])?.first) || {
      key,
      number: block.list?.start ?? 1,
    };
    open.push({ ...block, key, first: block.list && first });
  }
  const last = open.at(-1);
  if (last) markUnclosedDiagram(last.tree.children[0], last.source);
  return open;
}

/** A block is settled once the next one has begun on a line that is known. */
function settledOf(open: Stretch[], knownEnd: number) {
  let start = 0;
  const next = open.findIndex(({ source }, index) => {
    start += source.length;
    return start >= knownEnd || index === open.length - 1;
  });
  return open.slice(0, Math.max(0, next));
}

function readOn(known: GrowingText, source: string): GrowingText {
  const { count, length, definitions: before } = known.settled;
  const text = source.slice(length);
  const open = readOpen(text, known);

  const nowSettled = settledOf(open, endOfKnownLines(text));

  const targets = open.filter(labelOf);
  const definitions = before + sourceOf(targets);
  const labels = targets.map(labelOf);
  const settled = known.stretches.slice(0, count);
  const drawn =
    definitions === known.definitions
      ? settled
      : settled.map((stretch) => withTargets(stretch, labels, definitions));
  return {
    source,
    stretches: [...drawn, ...open],
    settled: {
      count: count + nowSettled.length,
      length: length + sourceOf(nowSettled).length,
      definitions: before + sourceOf(nowSettled.filter(labelOf)),
    },
    definitions,
  };
}

/** How much of a text is read at once; the parser is slower in long ones. */
const AT_ONCE = 4000;

/** The text with what has been added to it. One that goes on otherwise is read anew. */
export function continueText(previous: GrowingText | undefined, source: string): GrowingText {
  const isSame = previous && source.startsWith(previous.source.slice(0, previous.settled.length));
  let text = isSame ? previous : nothing;
  while (text.source !== source) {
    const paragraphEnd = source.indexOf("\n\n", text.source.length + AT_ONCE);
    text = readOn(text, paragraphEnd < 0 ? source : source.slice(0, paragraphEnd + 2));
  }
  return text;
}

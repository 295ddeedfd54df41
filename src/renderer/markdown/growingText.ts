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

function readOn(known: GrowingText, source: string): GrowingText {
  const { count, length, definitions: before } = known.settled;
  const tail = source.slice(length);
  const open: Stretch[] = [];
  for (const block of readBlocks(tail, before)) {
    const key = count + open.length;
    const previous = open.at(-1);
    const isNext = previous ? previous.list === block.list : known.stretches[key]?.first;
    const first = isNext ? (previous ?? known.stretches[key])?.first : undefined;
    const number = block.list?.start ?? 1;
    open.push({ ...block, key, first: block.list && (first ?? { key, number }) });
  }

  const last = open.at(-1);
  if (last) markUnclosedDiagram(last.tree.children[0], last.source);

  // The last line may still turn into something else, and until then ends nothing before it.
  const lastLine = tail.lastIndexOf("\n");
  let firstOpen = 0;
  let end = length;
  for (const [index, block] of open.slice(0, -1).entries()) {
    if (end + block.source.length > length + lastLine) break;
    firstOpen = index + 1;
    end += block.source.length;
  }

  const targets = open.filter(labelOf);
  const definitions = before + sourceOf(targets);
  const settled = known.stretches.slice(0, count);
  const labels = targets.map(labelOf);
  return {
    source,
    stretches: [
      ...(definitions === known.definitions
        ? settled
        : settled.map((stretch) => withTargets(stretch, labels, definitions))),
      ...open,
    ],
    settled: {
      count: count + firstOpen,
      length: end,
      definitions: before + sourceOf(open.slice(0, firstOpen).filter(labelOf)),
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

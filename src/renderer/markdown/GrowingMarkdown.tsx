import { memo, useRef } from "react";
import { cn } from "@/renderer/kit/classes";
import type { Components } from "./components";
import { continueText, drawnStretches, type GrowingText, type Stretch } from "./growingText";
import { StretchView } from "./StretchView";
import { StreamingContext } from "./unclosedCode";

/** Begins a new group with every item that does not go with the last one. */
function groupsOf<Item>(items: Item[], isTogether: (item: Item, group: Item[]) => boolean) {
  const groups: Item[][] = [];
  for (const item of items) {
    const group = groups.at(-1);
    if (group && isTogether(item, group)) group.push(item);
    else groups.push([item]);
  }
  return groups;
}

interface StretchesProps {
  stretches: Stretch[];
  components: Components;
}

function ListPart({ stretches, components }: StretchesProps) {
  const { key, whole, first } = stretches[0] as Stretch;
  const lists = stretches.map((item) => item.whole).filter((list) => list?.type === "list");
  const items = stretches.map((item) => (
    <StretchView key={item.key} stretch={item} components={components} />
  ));
  const className = cn(lists.some(({ spread }) => spread) && "is-loose");
  const { ol: Numbers = "ol", ul: Bullets = "ul" } = components;
  if (whole?.type !== "list" || !whole.ordered || !first) {
    return <Bullets className={className}>{items}</Bullets>;
  }
  return (
    <Numbers className={className} start={first.number + key - first.key}>
      {items}
    </Numbers>
  );
}

function TablePart({ stretches, components }: StretchesProps) {
  const [head, ...rows] = stretches.map((row) => (
    <StretchView key={row.key} stretch={row} components={components} />
  ));
  const { table: Table = "table" } = components;
  return (
    <Table>
      {head}
      {rows.length > 0 && <tbody>{rows}</tbody>}
    </Table>
  );
}

const parts = { list: ListPart, table: TablePart };

const isSameWhole = (stretch: Stretch, [first]: Stretch[]) =>
  stretch.first !== undefined && stretch.first.key === first?.first?.key;

/**
 * Some blocks that follow one another. The browser leaves them alone while they are far away, and
 * takes the height that they had last. So it lays out the last section in any case, which grows, and
 * the one before it, which may have grown until just now.
 * What it leaves alone it also cuts off at its edges, where the numbers of a long list stand out.
 * Whenever an element begins to keep its counters to itself, it counts the whole page anew: so the
 * later sections do that from the start, while the formulas of a short text are numbered through. It
 * compares every height that it remembers in each frame: so the last section has none.
 */
const Section = memo(
  function Section({ stretches, components }: StretchesProps) {
    return (
      <div className="-ml-4 flow-root pl-4 nth-[n+3]:[contain:style] nth-last-[n+2]:[contain-intrinsic-height:auto_30rem] nth-last-[n+3]:[content-visibility:auto]">
        {groupsOf(stretches, isSameWhole).map((group) => {
          const [first] = group as [Stretch];
          const Part = first.whole ? parts[first.whole.type] : StretchView;
          return <Part key={first.key} stretch={first} stretches={group} components={components} />;
        })}
      </div>
    );
  },
  (before, after) =>
    before.components === after.components &&
    before.stretches.length === after.stretches.length &&
    before.stretches.every((stretch, index) => stretch === after.stretches[index]),
);

const SECTION = 16;
const LONGEST_SECTION = 48;

/** Sections end between blocks; only a very long list is cut between its items. */
function isSameSection({ key, first, whole }: Stretch, section: Stretch[]) {
  const isInside = first && first.key !== key;
  if (isInside && whole?.type === "table") return true;
  return section.length < (isInside ? LONGEST_SECTION : SECTION);
}

interface GrowingMarkdownProps {
  source: string;
  components: Components;
  isStreaming: boolean;
}

/** Markdown that may still be written. What is finished is neither parsed nor drawn again. */
export function GrowingMarkdown({ source, components, isStreaming }: GrowingMarkdownProps) {
  const read = useRef<GrowingText>(undefined);
  read.current = continueText(read.current, source, isStreaming);
  return (
    <StreamingContext value={isStreaming}>
      {groupsOf(drawnStretches(read.current), isSameSection).map((section) => (
        <Section key={section[0]?.key} stretches={section} components={components} />
      ))}
    </StreamingContext>
  );
}

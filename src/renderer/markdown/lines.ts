import type { Nodes, Parent, RootContent, Text } from "mdast";
import type { Handlers } from "mdast-util-to-hast";

declare module "mdast" {
  interface BreakData {
    /** It is written as the end of a line, without a sign of its own. */
    isLineEnd?: boolean;
  }
}

/** Begins a new line wherever one is written. */
export function keepLines(parent: Parent) {
  parent.children = parent.children.flatMap((child): RootContent[] => {
    if ("children" in child) keepLines(child);
    if (child.type !== "text" || !child.value.includes("\n")) return [child];
    return child.value
      .split("\n")
      .flatMap((value, index): RootContent[] => [
        ...(index > 0 ? [{ type: "break", data: { isLineEnd: true } } as const] : []),
        ...(value ? [{ type: "text", value } as const] : []),
      ]);
  });
}

const isChinese = (node: Nodes): boolean =>
  "children" in node
    ? node.children.some(isChinese)
    : "value" in node && /\p{Script=Han}/u.test(node.value);

/** Characters that take the room of two letters. */
const WIDE = /[\p{Script=Han}\u3000-\u303f\uff00-\uff60]/gu;
const widthOf = (text: string) => text.length + (text.match(WIDE)?.length ?? 0);

/** Where a line goes on in the middle of what is said. Chinese ones may break anywhere. */
const BEGINNING = /^["'(`*]*(?:\p{Script=Han}[，。、；：]*|\w[^\s\p{Script=Han}]*)/u;

/**
 * Whether a program has broken the lines of a text: at a width that none of them could exceed by the
 * beginning of the next. Points and facts are seldom equally long.
 */
export function isWrapped(lines: string[]) {
  const width = Math.max(...lines.map(widthOf));
  const [, ...others] = lines;
  const goesOn = (line: string, index: number) =>
    /[\p{Script=Han}，、]$/u.test(lines[index] ?? "") ? others.length > 1 : /^[a-z]/.test(line);
  return (
    width >= 56 &&
    width <= 100 &&
    others.some(goesOn) &&
    others.every((line, index) => {
      const [beginning] = BEGINNING.exec(line) ?? [];
      return beginning && widthOf(lines[index] ?? "") + 1 + widthOf(beginning) > width;
    })
  );
}

/** A line's end that stands for no blank: between Chinese characters there is none. */
export const CHINESE_LINE_END = /(?<=[\p{Script=Han}，。、；：])\n(?=\p{Script=Han})/gu;

export const lineHandlers: Handlers = {
  text(_, { value }: Text, parent) {
    // A paragraph with properties of its own keeps its lines.
    const isPlain = Boolean(parent?.data?.hProperties);
    return { type: "text", value: isPlain ? value : value.replace(CHINESE_LINE_END, "") };
  },
};

/** As they are written, without what marks the lines of a quote or an item. */
function linesOf({ position }: Nodes, written: string[]) {
  if (!position) return [];
  const { start, end } = position;
  const [first = "", ...others] = written.slice(start.line - 1, end.line);
  return [first.slice(start.column - 1), ...others].map((line) =>
    line.replace(/^[ \t>]+/, "").trimEnd(),
  );
}

/** Whether the lines of a paragraph with these words are kept, as below. */
export const hasKeptLines = (words: string) =>
  /\p{Script=Han}/u.test(words) && !isWrapped(words.split("\n"));

/** Few wrap Chinese by hand: where a line ends, the next point or fact begins. */
export function keepChineseLines(parent: Parent, written: string[]) {
  for (const block of parent.children) {
    if (block.type !== "paragraph") "children" in block && keepChineseLines(block, written);
    else if (isChinese(block) && !isWrapped(linesOf(block, written))) keepLines(block);
  }
}

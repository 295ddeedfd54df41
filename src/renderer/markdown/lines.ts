import type { Nodes, Parent, RootContent } from "mdast";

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

/** Nobody wraps Chinese by hand: where a line ends, the next point or fact begins. */
export function keepChineseLines(parent: Parent) {
  for (const block of parent.children) {
    if (block.type !== "paragraph") "children" in block && keepChineseLines(block);
    else if (isChinese(block)) keepLines(block);
  }
}

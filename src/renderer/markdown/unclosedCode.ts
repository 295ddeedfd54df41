import type { Code, Nodes } from "mdast";
import { createContext } from "react";
import { codeOfLines } from "@/renderer/kit/fences";

function lastCode(node: Nodes | undefined): Code | null {
  if (node?.type === "code") return node;
  return node && "children" in node ? lastCode(node.children.at(-1)) : null;
}

/** Marks the code in which a block ends when nobody has closed its fence yet. */
export function markUnclosedCode(block: Nodes | undefined, source: string) {
  if (codeOfLines([...source.split("\n"), ""]).at(-1) === null) return;
  const code = lastCode(block);
  if (code) code.data = { hProperties: { dataUnclosed: true } };
}

/** Whether the text around is still being written. */
export const StreamingContext = createContext(false);

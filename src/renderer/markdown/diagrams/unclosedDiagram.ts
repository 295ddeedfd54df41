import type { Code, Nodes } from "mdast";
import { createContext } from "react";
import { codeOfLines } from "@/renderer/kit/fences";

export type DiagramLanguage = "mermaid" | "echarts";

/** Whether a text ends in a diagram or chart whose fence nobody has closed yet. */
function findUnclosedDiagramFence(text: string): DiagramLanguage | null {
  const [info] = codeOfLines([...text.split("\n"), ""]).slice(-1);
  const [language] = info?.toLowerCase().split(/\s/) ?? [];
  return language === "mermaid" || language === "echarts" ? language : null;
}

function lastCode(node: Nodes | undefined): Code | null {
  if (node?.type === "code") return node;
  return node && "children" in node ? lastCode(node.children.at(-1)) : null;
}

/** Marks the code in which a block ends as a diagram that is not to be drawn yet. */
export function markUnclosedDiagram(block: Nodes | undefined, source: string) {
  if (!findUnclosedDiagramFence(source)) return;
  const code = lastCode(block);
  if (code) code.data = { hProperties: { dataUnclosed: true } };
}

/** Whether the text around is still being written. */
export const StreamingContext = createContext(false);

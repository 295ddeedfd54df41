import type { Code, Nodes } from "mdast";
import { createContext } from "react";

export type DiagramLanguage = "mermaid" | "echarts";

const FENCE = /^ {0,3}(`{3,}|~{3,})(.*)$/;

/** Whether a text ends in a diagram or chart whose fence nobody has closed yet. */
export function findUnclosedDiagramFence(text: string): DiagramLanguage | null {
  let open: { fence: string; info: string } | null = null;
  for (const line of text.split("\n")) {
    const [, fence = "", info = ""] = FENCE.exec(line) ?? [];
    if (!fence) continue;
    if (!open) open = { fence, info };
    else if (fence.startsWith(open.fence) && !info.trim()) open = null;
  }
  const [language] = open?.info.trim().toLowerCase().split(/\s/) ?? [];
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

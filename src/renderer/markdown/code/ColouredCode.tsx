import { dequal } from "dequal";
import type { ElementContent } from "hast";
import { memo, type ReactNode, useMemo } from "react";
import { highlight } from "./highlighter";

type Nodes = ElementContent[];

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

function draw(nodes: Nodes): ReactNode[] {
  return nodes.map((node, index) => {
    if (node.type !== "element") return node.type === "text" ? node.value : null;
    const classes = node.properties.className as string[];
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: tokens have no other name than their place
      <span key={index} className={classes.join(" ")}>
        {draw(node.children)}
      </span>
    );
  });
}

interface LineProps {
  nodes: Nodes;
  isLast: boolean;
}

/** Draws again only when its own words change, while more lines arrive below. */
const Line = memo(function Line({ nodes, isLast }: LineProps) {
  return (
    <span className="block">
      {draw(nodes)}
      {isLast ? null : "\n"}
    </span>
  );
}, dequal);

interface ColouredCodeProps {
  code: string;
  language: string;
}

/** The code with its words in the colours of the language. */
export function ColouredCode({ code, language }: ColouredCodeProps) {
  const lines = useMemo(() => {
    const nodes = highlight(code, language);
    return nodes && linesOf(nodes);
  }, [code, language]);
  return (
    lines?.map((nodes, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines have no other name than their place
      <Line key={index} nodes={nodes} isLast={index === lines.length - 1} />
    )) ?? code
  );
}

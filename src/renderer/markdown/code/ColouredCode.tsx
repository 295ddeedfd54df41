import { dequal } from "dequal";
import { memo, type ReactNode, useRef } from "react";
import { type ColouredLines, continueColours, type Nodes } from "./colouredLines";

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
  const coloured = useRef<ColouredLines>(null);
  coloured.current = continueColours(coloured.current, code, language);
  const lines = coloured.current?.lines;
  return (
    lines?.map((nodes, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: lines have no other name than their place
      <Line key={index} nodes={nodes} isLast={index === lines.length - 1} />
    )) ?? code
  );
}

import type { Element, Text } from "hast";
import type { ReactNode } from "react";
import { refractor } from "refractor";
import dart from "refractor/dart";
import docker from "refractor/docker";
import graphql from "refractor/graphql";
import jsx from "refractor/jsx";
import nginx from "refractor/nginx";
import powershell from "refractor/powershell";
import toml from "refractor/toml";
import tsx from "refractor/tsx";

for (const language of [dart, docker, graphql, jsx, nginx, powershell, toml, tsx]) {
  refractor.register(language);
}

/** Longer code stays uncoloured; it would hold up the page. */
const LONGEST = 50_000;

function draw(nodes: (Element["children"][number] | Text)[]): ReactNode[] {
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

/** The code with its words in the colours of the language. */
export function highlight(code: string, language: string): ReactNode {
  if (code.length > LONGEST || !refractor.registered(language)) return code;
  return draw(refractor.highlight(code, language).children as Element[]);
}

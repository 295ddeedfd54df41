import type { Element, ElementContent } from "hast";
import type {
  Definition,
  FootnoteDefinition,
  FootnoteReference,
  Nodes,
  Paragraph,
  PhrasingContent,
  RootContent,
} from "mdast";
import type { Handlers } from "mdast-util-to-hast";
import "./notes.css";

export function element(tagName: string, children: ElementContent[], properties = {}): Element {
  return { type: "element", tagName, properties, children };
}

export const text = (value: string) => ({ type: "text", value }) as const;

/** Notes stay where they are written: the text above may be finished, and nothing may refer to them. */
export const noteHandlers: Handlers = {
  footnoteReference(_, { identifier, label }: FootnoteReference) {
    const link = element("a", [text(label ?? identifier)], { href: `#note-${identifier}` });
    return element("sup", [link]);
  },
  footnoteDefinition(state, node: FootnoteDefinition) {
    const number = element("sup", [text(node.label ?? node.identifier)]);
    return element("div", [number, ...state.all(node)], { id: `note-${node.identifier}` });
  },
};

/** The names by which links and pictures refer to their targets. */
function referencesIn(node: Nodes): string[] {
  if (node.type === "imageReference") return [node.identifier];
  const own = node.type === "linkReference" ? [node.identifier] : [];
  return "children" in node ? [...own, ...node.children.flatMap(referencesIn)] : own;
}

/** "[1]: https://example.com" where no link leads there: the line of a list of sources. */
function sourceOf({ identifier, label, url, title, position }: Definition): Paragraph {
  const children: PhrasingContent[] = [
    text(`[${label ?? identifier}]: `),
    { type: "link", url, children: [text(url)] },
    text(title ? ` "${title}"` : ""),
  ];
  return { type: "paragraph", position, children };
}

/** Shows those targets of a whole text that would else stand for nothing. */
export function showSources(blocks: RootContent[]) {
  if (blocks.every(({ type }) => type !== "definition")) return blocks;
  const references = new Set(blocks.flatMap(referencesIn));
  return blocks.map((block) =>
    block.type === "definition" && !references.has(block.identifier) ? sourceOf(block) : block,
  );
}

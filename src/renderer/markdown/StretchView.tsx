import type { Element, ElementContent } from "hast";
import type { FootnoteDefinition, FootnoteReference, Html, Root } from "mdast";
import { memo } from "react";
import Markdown, { type Components, type Options } from "react-markdown";
import type { Processor } from "unified";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import type { Stretch } from "./growingText";
import { markdownAddress } from "./markdownAddress";

function element(tagName: string, children: ElementContent[], properties = {}): Element {
  return { type: "element", tagName, properties, children };
}

const text = (value: string) => ({ type: "text", value }) as const;

const remarkRehypeOptions: Options["remarkRehypeOptions"] = {
  handlers: {
    // Notes stay where they are written, since the text above them may be finished.
    footnoteReference(_, { identifier, label }: FootnoteReference) {
      const link = element("a", [text(label ?? identifier)], { href: `#note-${identifier}` });
      return element("sup", [link]);
    },
    footnoteDefinition(state, node: FootnoteDefinition) {
      const number = element("sup", [text(node.label ?? node.identifier)]);
      return element("div", [number, ...state.all(node)], { id: `note-${node.identifier}` });
    },
    /** HTML is shown as it is written. */
    html(_, { value }: Html, parent) {
      const isBlock = ["root", "blockquote", "listItem"].includes(parent?.type ?? "");
      return isBlock ? element("p", [text(value)]) : text(value);
    },
  },
};

/** Hands the library what has been parsed before. */
function parsedAs(this: Processor, tree: Root) {
  this.parser = () => tree;
}

interface StretchViewProps {
  stretch: Stretch;
  components: Components;
}

/** One block or item. A fault in it leaves its own text as it is written. */
export const StretchView = memo(function StretchView({ stretch, components }: StretchViewProps) {
  const { source, tree, list } = stretch;
  return (
    <ErrorBoundary
      name="markdown"
      place={source}
      draw={() => <p className="whitespace-pre-wrap">{source}</p>}
    >
      <Markdown
        remarkPlugins={[[parsedAs, tree]]}
        remarkRehypeOptions={remarkRehypeOptions}
        urlTransform={markdownAddress}
        components={components}
        // The list itself is drawn around all its items.
        allowElement={({ tagName }, _, parent) =>
          !list || parent?.type !== "root" || tagName === "li"
        }
        unwrapDisallowed
      />
    </ErrorBoundary>
  );
});

import type { Element, Root } from "hast";
import { toJsxRuntime } from "hast-util-to-jsx-runtime";
import type { Html } from "mdast";
import { type Handlers, toHast } from "mdast-util-to-hast";
import { memo } from "react";
import { Fragment, jsx, jsxs } from "react/jsx-runtime";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import type { Components } from "./components";
import type { Stretch } from "./growingText";
import { lineHandlers } from "./lines";
import { admitAddresses } from "./markdownAddress";
import { element, noteHandlers, text } from "./notes";

const handlers: Handlers = {
  ...lineHandlers,
  ...noteHandlers,
  // Without the line's end, which counts in what users write themselves.
  break: () => element("br", []),
  /** HTML is shown as it is written. */
  html(_, { value }: Html, parent) {
    const isBlock = ["root", "blockquote", "listItem"].includes(parent?.type ?? "");
    return isBlock ? element("p", [text(value)]) : text(value);
  },
};

const isElement = (node: Root["children"][number]) => node.type === "element";

/** What stands in a list or table. That itself is drawn around all its items or rows. */
function insideOf({ tagName, children }: Element): Root["children"] {
  if (tagName !== "table") return children;
  const [head, body] = children.filter(isElement);
  return body?.children.filter(isElement) ?? (head ? [head] : []);
}

function Elements({ stretch: { tree, whole }, components }: StretchViewProps) {
  const { children } = toHast(tree, { handlers }) as Root;
  const drawn = whole ? insideOf(children[0] as Element) : children;
  admitAddresses(drawn, ["href", "src"]);
  return toJsxRuntime(
    { type: "root", children: drawn },
    { Fragment, jsx, jsxs, components, passKeys: true, passNode: true },
  );
}

interface StretchViewProps {
  stretch: Stretch;
  components: Components;
}

/** One block or item. A fault in it leaves its own text as it is written. */
export const StretchView = memo(function StretchView(props: StretchViewProps) {
  const { source } = props.stretch;
  return (
    <ErrorBoundary
      name="markdown"
      place={source}
      draw={() => <p className="whitespace-pre-wrap">{source}</p>}
    >
      <Elements {...props} />
    </ErrorBoundary>
  );
});

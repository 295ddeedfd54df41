import type { Root } from "hast";
import { type Jsx, toJsxRuntime } from "hast-util-to-jsx-runtime";
import type { Html, Root as MarkdownRoot } from "mdast";
import { type Handlers, toHast } from "mdast-util-to-hast";
import { memo, useEffect, useMemo, useRef } from "react";
import { Fragment, jsx, jsxs } from "react/jsx-runtime";
import rehypeRaw from "rehype-raw";
import rehypeSanitize, { defaultSchema, type Options as Schema } from "rehype-sanitize";
import rehypeSlug from "rehype-slug";
import remarkParse from "remark-parse";
import { type Parser, type PluggableList, type Processor, unified } from "unified";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import { escapeWords } from "@/renderer/kit/tags";
import { nameParts } from "./changedParts";
import type { Components } from "./components";
import { zavikRemarkPlugins } from "./dialect";
import { PLAIN, plainParagraph, splitAtExcess } from "./excess";
import { lineHandlers } from "./lines";
import { admitAddresses } from "./markdownAddress";
import { noteHandlers, showSources } from "./notes";
import { prepareWebMarkdownSource } from "./sourceText";

function remarkBoundedParser(this: Processor) {
  const parse = this.parser as Parser<MarkdownRoot>;
  this.parser = (document, file) => {
    let linesBefore = 0;
    const children = splitAtExcess(document).flatMap(
      ({ source, isExcess }): MarkdownRoot["children"] => {
        // Empty lines in front, so that every block knows its own.
        const text = "\n".repeat(linesBefore) + source;
        linesBefore += source.split("\n").length - 1;
        if (!isExcess) return parse(text, file).children;
        return [plainParagraph(source)];
      },
    );
    return { type: "root", children: showSources(children) };
  };
}

/** What texts may hold of HTML. */
export const htmlMarkdownSchema: Schema = {
  ...defaultSchema,
  strip: ["script", "style"],
  // Their addresses are a list of its own kind, which nobody checks.
  // The editor underlines.
  tagNames: [...(defaultSchema.tagNames ?? []), "u"].filter((name) => name !== "source"),
  attributes: { ...defaultSchema.attributes, p: [["className", PLAIN]] },
};

const handlers: Handlers = {
  ...lineHandlers,
  ...noteHandlers,
  html: (_, { value }: Html) => ({ type: "raw", value: escapeWords(value) }),
};

/** Markdown is given as HTML to what reads that. */
const remarkHtml = () => (text: MarkdownRoot) => toHast(text, { handlers }) as Root;

function readText(source: string, schema: Schema, extensions: PluggableList) {
  const reader = unified()
    .use(remarkParse)
    .use([remarkBoundedParser, ...zavikRemarkPlugins, ...extensions])
    .use(remarkHtml)
    .use([rehypeSlug, rehypeRaw, [rehypeSanitize, schema]]);
  const text = reader.runSync(reader.parse(prepareWebMarkdownSource(source))) as Root;
  // The schema has passed links; pictures are loaded without a click.
  admitAddresses(text.children, ["src"]);
  return text;
}

/**
 * Gives React the keys that `nameParts` has set. The line breaks between two parts get some, too: React
 * leaves children without a key in place, and would move all parts around them.
 */
const named =
  (create: Jsx): Jsx =>
  (type, { key: name, children, ...props }, key) => {
    const inside = Array.isArray(children)
      ? children.map((child, index) =>
          child === "\n"
            ? jsx(Fragment, { children: child }, `after ${children[index - 1]?.key}`)
            : child,
        )
      : children;
    return create(type, { ...props, children: inside }, name ?? key);
  };

interface TextProps {
  source: string;
  schema: Schema;
  /** What a kind of text has beyond the common dialect. */
  extensions?: PluggableList;
  components: Components;
}

const noExtensions: PluggableList = [];

function Text({ source, schema, extensions = noExtensions, components }: TextProps) {
  const last = useRef<Root>(undefined);
  const text = useMemo(() => {
    const text = readText(source, schema, extensions);
    nameParts(text, last.current);
    return text;
  }, [source, schema, extensions]);
  useEffect(() => {
    last.current = text;
  }, [text]);
  const create = { Fragment, jsx: named(jsx), jsxs: named(jsxs) };
  return toJsxRuntime(text, { ...create, components, ignoreInvalidStyle: true, passNode: true });
}

/**
 * A finished text whose HTML counts, as far as the schema admits it. Its headings have ids, to which
 * links of the text lead.
 */
export const HtmlMarkdown = memo(function HtmlMarkdown(props: TextProps) {
  const { source } = props;
  return (
    <ErrorBoundary
      name="markdown"
      place={source}
      draw={() => <p className="whitespace-pre-wrap">{source}</p>}
    >
      <Text {...props} />
    </ErrorBoundary>
  );
});

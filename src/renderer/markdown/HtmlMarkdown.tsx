import type { Root } from "mdast";
import { memo } from "react";
import Markdown, { type Components } from "react-markdown";
import rehypeRaw from "rehype-raw";
import rehypeSanitize, { defaultSchema, type Options as Schema } from "rehype-sanitize";
import rehypeSlug from "rehype-slug";
import type { Parser, PluggableList, Processor } from "unified";
import { ErrorBoundary } from "@/renderer/kit/ErrorBoundary";
import { zavikRemarkPlugins } from "./dialect";
import { PLAIN, plainParagraph, splitAtExcess } from "./excess";
import { remarkLoneTags } from "./loneTags";
import { markdownAddress } from "./markdownAddress";
import { prepareWebMarkdownSource } from "./sourceText";

function remarkBoundedParser(this: Processor) {
  const parse = this.parser as Parser<Root>;
  this.parser = (document, file) => {
    let linesBefore = 0;
    const children = splitAtExcess(document).flatMap(({ source, isExcess }): Root["children"] => {
      // Empty lines in front, so that every block knows its own.
      const text = "\n".repeat(linesBefore) + source;
      linesBefore += source.split("\n").length - 1;
      if (!isExcess) return parse(text, file).children;
      return [plainParagraph(source)];
    });
    return { type: "root", children };
  };
}

/** What texts may hold of HTML. */
export const htmlMarkdownSchema: Schema = {
  ...defaultSchema,
  strip: ["script", "style"],
  // Their addresses are a list of its own kind, which nobody checks.
  tagNames: defaultSchema.tagNames?.filter((name) => name !== "source"),
  attributes: { ...defaultSchema.attributes, p: [["className", PLAIN]] },
};

/** The schema has passed links; pictures are loaded without a click. */
const admitAddress = (address: string, attribute: string) =>
  attribute === "src" ? markdownAddress(address, attribute) : address;

const remarkPlugins = [remarkLoneTags, remarkBoundedParser, ...zavikRemarkPlugins];

interface HtmlMarkdownProps {
  source: string;
  schema?: Schema;
  /** What a kind of text has beyond the common dialect. */
  extensions?: PluggableList;
  components: Components;
}

/**
 * A finished text whose HTML counts, as far as the schema admits it. Its headings have ids, to which
 * links of the text lead.
 */
export const HtmlMarkdown = memo(function HtmlMarkdown({
  source,
  schema = htmlMarkdownSchema,
  extensions = [],
  components,
}: HtmlMarkdownProps) {
  return (
    <ErrorBoundary
      name="markdown"
      place={source}
      draw={() => <p className="whitespace-pre-wrap">{source}</p>}
    >
      <Markdown
        remarkPlugins={[...remarkPlugins, ...extensions]}
        remarkRehypeOptions={{ clobberPrefix: "" }}
        rehypePlugins={[rehypeSlug, rehypeRaw, [rehypeSanitize, schema]]}
        urlTransform={admitAddress}
        components={components}
      >
        {prepareWebMarkdownSource(source)}
      </Markdown>
    </ErrorBoundary>
  );
});

import { toString as wordsOf } from "hast-util-to-string";
import { ArrowUpRight } from "lucide-react";
import { type ComponentProps, useMemo } from "react";
import { MarkdownImageLightboxProvider } from "@/renderer/kit/images/gallery";
import { MarkdownImage } from "@/renderer/kit/images/MarkdownImage";
import { USUAL_SIZE } from "@/renderer/kit/images/Picture";
import { createMarkdownCodeComponents } from "./codeElements";
import type { Components, ExtraProps } from "./components";
import { HtmlMarkdown, htmlMarkdownSchema } from "./HtmlMarkdown";
import { isLinkOutside, MarkdownLink } from "./MarkdownLink";
import "./richCopy.css";
import type { InteractiveTaskLists } from "./taskLists/checklist";
import { TaskBox, TaskListItem, TaskListsContext } from "./taskLists/TaskListItem";
import { listMarkdownTaskItems } from "./taskLists/taskLines";
import { BilibiliEmbedPlayer } from "./videos/BilibiliEmbedPlayer";
import { DEFAULT_VIDEO_LABEL, preprocessBilibiliEmbedMarkdown } from "./videos/bilibili";

const { attributes, protocols } = htmlMarkdownSchema;
const schema = {
  ...htmlMarkdownSchema,
  attributes: {
    ...attributes,
    div: [...(attributes?.div ?? []), "dataBilibiliEmbed", "dataBvid", "dataLabel"],
  },
  protocols: { ...protocols, href: [...(protocols?.href ?? []), "bilibili"] },
};

function Division({ node, ...props }: ComponentProps<"div"> & ExtraProps) {
  const { dataBilibiliEmbed, dataBvid, dataLabel = DEFAULT_VIDEO_LABEL } = node?.properties ?? {};
  if (dataBilibiliEmbed !== "true" || !dataBvid) return <div {...props} />;
  return <BilibiliEmbedPlayer bvid={String(dataBvid)} label={String(dataLabel)} />;
}

function Link({ href, node, children }: ComponentProps<"a"> & ExtraProps) {
  const [, video] = /^bilibili:(.*)/.exec(href ?? "") ?? [];
  if (video !== undefined) {
    return <BilibiliEmbedPlayer bvid={video} label={node ? wordsOf(node) : ""} />;
  }
  return (
    <MarkdownLink href={href}>
      {children}
      {href && isLinkOutside(href) && (
        // The joiner keeps the arrow on the line of the last word.
        <>
          {"\u2060"}
          <ArrowUpRight className="ml-0.5 inline size-3" aria-hidden />
        </>
      )}
    </MarkdownLink>
  );
}

const elements: Components = {
  ...createMarkdownCodeComponents({
    inlineCodeClassName: "rounded-sm bg-surface-secondary px-[5px] py-px font-mono text-[0.92em]",
    hasDiagrams: true,
  }),
  a: Link,
  div: Division,
  img: ({ node: _, src, alt = "", ...props }) => (
    <MarkdownImage
      src={String(src ?? "")}
      alt={alt}
      heldSize={props.width || props.height ? undefined : USUAL_SIZE}
      className="h-auto rounded-lg"
      {...props}
    />
  ),
  input: TaskBox,
  li: TaskListItem,
  table: ({ node: _, ...props }) => (
    <div className="my-4 overflow-x-auto overscroll-x-contain rounded-lg border">
      <table {...props} />
    </div>
  ),
};

interface MarkdownRendererProps {
  content: string;
  interactiveTaskLists: InteractiveTaskLists;
}

/** The body of an event: markdown with HTML, pictures, videos and tasks that can be ticked. */
export function MarkdownRenderer({ content, interactiveTaskLists }: MarkdownRendererProps) {
  const { source, lines } = useMemo(() => {
    const source = preprocessBilibiliEmbedMarkdown(content);
    return { source, lines: listMarkdownTaskItems(source).map(({ lineIndex }) => lineIndex) };
  }, [content]);
  return (
    <div data-markdown-text className="rich-copy max-w-3xl">
      <MarkdownImageLightboxProvider sourceKey={source}>
        <TaskListsContext value={{ ...interactiveTaskLists, lines }}>
          <HtmlMarkdown source={source} schema={schema} components={elements} />
        </TaskListsContext>
      </MarkdownImageLightboxProvider>
    </div>
  );
}

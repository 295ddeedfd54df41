import { Check } from "lucide-react";
import { type ComponentProps, memo, useContext } from "react";
import { cn } from "@/renderer/kit/classes";
import { Picture, USUAL_SIZE } from "@/renderer/kit/images/Picture";
import { createMarkdownCodeComponents } from "@/renderer/markdown/codeElements";
import type { Components, ExtraProps } from "@/renderer/markdown/components";
import { GrowingMarkdown } from "@/renderer/markdown/GrowingMarkdown";
import { MarkdownLink } from "@/renderer/markdown/MarkdownLink";
import { StreamingContext } from "@/renderer/markdown/unclosedCode";
import "./agentMarkdown.css";
import { useSmoothStream, useStreamingMarkdownSnapshot } from "./streamedText";

/** Code within a line, in chats and comments. */
export const agentInlineCodeClassName =
  "wrap-anywhere rounded-sm bg-surface-secondary px-[5px] py-px font-mono text-[0.92em]";

/** Tasks and tables in chats and comments. */
export const plainElements: Components = {
  // Of a task; it is ticked by whoever writes the text.
  input: ({ checked = false }) => (
    <span
      role="img"
      aria-label={checked ? "✓" : "☐"}
      className={cn(
        "-ml-6.5 mr-1.5 inline-grid size-4 place-items-center rounded-sm border border-border-strong align-[-0.1875rem] text-primary-foreground",
        checked && "border-primary bg-primary",
      )}
    >
      {checked && <Check className="size-3 stroke-3" />}
    </span>
  ),
  table: ({ node: _, ...props }) => (
    <div data-agent-markdown-block="table" className="overflow-x-auto rounded-lg border">
      <table {...props} />
    </div>
  ),
};

const codeElements = createMarkdownCodeComponents({
  inlineCodeClassName: agentInlineCodeClassName,
  hasDiagrams: true,
});

/** The data of a card is code that nobody is to read while it arrives. */
function CodeOrCard(props: ComponentProps<"code"> & ExtraProps) {
  const isArriving = useContext(StreamingContext) && props.node?.properties.dataUnclosed;
  if (isArriving && props.className?.startsWith("language-zavik-")) {
    return <div className="h-24 animate-breathe rounded-lg bg-muted" />;
  }
  return <codeElements.code {...props} />;
}

const elements: Components = {
  ...codeElements,
  code: CodeOrCard,
  a: MarkdownLink,
  img: ({ src, alt }) => (
    <Picture
      src={String(src ?? "")}
      alt={alt ?? ""}
      heldSize={USUAL_SIZE}
      loading="lazy"
      className="h-auto w-auto max-w-full rounded-lg border"
    />
  ),
  ...plainElements,
};

interface AgentMarkdownProps {
  content: string;
  className?: string;
  /** The text is still being written. */
  isStreaming?: boolean;
}

/** Markdown in a chat. HTML in it is shown as it is written. */
export const AgentMarkdownRenderer = memo(function AgentMarkdownRenderer({
  content,
  className,
  isStreaming = false,
}: AgentMarkdownProps) {
  const text = useSmoothStream(content, isStreaming);
  return (
    <div
      ref={text}
      data-markdown-text
      className={cn(
        "agent-markdown w-full max-w-(--reading-column)",
        isStreaming && "is-typing",
        className,
      )}
    >
      <GrowingMarkdown source={content} components={elements} isStreaming={isStreaming} />
    </div>
  );
});

/** A text of a chat, which may still be written. */
export function AgentMarkdown({ content, className, isStreaming = false }: AgentMarkdownProps) {
  const drawn = useStreamingMarkdownSnapshot(content, isStreaming);
  const isGrowing = isStreaming || drawn !== content;
  return <AgentMarkdownRenderer content={drawn} className={className} isStreaming={isGrowing} />;
}

import { type ComponentProps, lazy, Suspense } from "react";
import { cn } from "@/renderer/kit/classes";
import type { Components, ExtraProps } from "./components";
import { StreamingDiagramPlaceholder } from "./diagrams/StreamingDiagramPlaceholder";

// Each comes with the first text that needs it.
const Formula = lazy(() => import("./Formula").then((part) => ({ default: part.Formula })));
const MarkdownFencedCodeBlock = lazy(() =>
  import("./code/MarkdownFencedCodeBlock").then((part) => ({
    default: part.MarkdownFencedCodeBlock,
  })),
);
const MarkdownMermaidChart = lazy(() =>
  import("./diagrams/MarkdownMermaidChart").then((part) => ({
    default: part.MarkdownMermaidChart,
  })),
);
const MarkdownEchartsChart = lazy(() =>
  import("./diagrams/MarkdownEchartsChart").then((part) => ({
    default: part.MarkdownEchartsChart,
  })),
);

interface PlaceholderProps {
  block: "code-placeholder" | "diagram-placeholder";
  className: string;
}

const Placeholder = ({ block, className }: PlaceholderProps) => (
  <div
    data-agent-markdown-block={block}
    className={cn("animate-breathe rounded-lg bg-muted", className)}
  />
);

interface CodeOptions {
  inlineCodeClassName: string;
  /** Whether "mermaid" and "echarts" fences are drawn; else they are code like any other. */
  hasDiagrams: boolean;
}

function Code({
  inlineCodeClassName,
  hasDiagrams,
  className,
  children,
  node,
  ...props
}: CodeOptions & ComponentProps<"code"> & ExtraProps) {
  const language = /language-([\w-]+)/.exec(className ?? "")?.[1] ?? null;
  const text = String(children ?? "").replace(/\n$/, "");

  if (language === "math" || language === "math-inline") {
    return (
      <Suspense fallback={text}>
        <Formula tex={text} isDisplayed={language === "math"} />
      </Suspense>
    );
  }
  if (hasDiagrams && (language === "mermaid" || language === "echarts")) {
    if (node?.properties.dataUnclosed) return <StreamingDiagramPlaceholder language={language} />;
    const isChart = language === "echarts";
    const placeholder = (
      <Placeholder block="diagram-placeholder" className={isChart ? "h-24" : "h-20"} />
    );
    return (
      <Suspense fallback={placeholder}>
        {isChart ? (
          <MarkdownEchartsChart optionJson={text} />
        ) : (
          <MarkdownMermaidChart code={text} />
        )}
      </Suspense>
    );
  }
  if (language || text.includes("\n")) {
    return (
      <Suspense fallback={<Placeholder block="code-placeholder" className="h-32" />}>
        <MarkdownFencedCodeBlock language={language} code={text} />
      </Suspense>
    );
  }
  return (
    <code className={cn(inlineCodeClassName, className)} {...props}>
      {children}
    </code>
  );
}

/** How a view draws code, and what comes as code: formulas, diagrams and charts. */
export function createMarkdownCodeComponents(options: CodeOptions) {
  return {
    code: (props: ComponentProps<"code"> & ExtraProps) => <Code {...options} {...props} />,
    // The blocks bring their own frames.
    pre: ({ children }) => children,
  } satisfies Components;
}

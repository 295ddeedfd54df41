import { ChartColumn, Sparkles, Workflow } from "lucide-react";
import { useContext } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders } from "@/renderer/i18n/messageTable";
import { getMarkdownMessages } from "../markdownMessages";
import { StreamingContext } from "../unclosedCode";

/** Three dots on a thread that light up one after another. */
function DiagramFormationPulse() {
  return (
    <span aria-hidden className="mt-2 flex items-center">
      {[0, 220, 440].map((delay) => (
        <span key={delay} className="flex items-center">
          {delay > 0 && <span className="h-px w-5 bg-border-strong" />}
          <span
            className="size-(--bead) animate-breathe rounded-full bg-bead-running"
            style={{ animationDelay: `${delay}ms` }}
          />
        </span>
      ))}
    </span>
  );
}

/** Stands for a diagram or chart of which only the beginning has arrived. */
export function StreamingDiagramPlaceholder({ language }: { language: "mermaid" | "echarts" }) {
  const isStreaming = useContext(StreamingContext);
  const text = getMarkdownMessages(useLocale().locale);
  const isChart = language === "echarts";
  const Icon = isChart ? ChartColumn : Workflow;
  const name = isChart ? text.chart : text.diagram;
  const detail = isChart ? text.drawingChart : text.drawingDiagram;
  return (
    <div
      role="status"
      aria-live="polite"
      data-agent-markdown-block="diagram-placeholder"
      className="flex min-h-20 items-start gap-3 rounded-lg border p-3"
    >
      <span className="relative grid size-8 shrink-0 place-items-center rounded-md bg-muted text-muted-foreground">
        {isStreaming && (
          <span className="absolute -inset-0.5 animate-breathe rounded-lg border border-bead-running" />
        )}
        <Icon />
      </span>
      <span className="min-w-0 flex-1 text-ui">
        <b className="block">
          {fillPlaceholders(isStreaming ? text.drawing : text.unfinished, { name })}
        </b>
        <span className="text-muted-foreground">
          {isStreaming ? detail : text.unfinishedDetail}
        </span>
        {isStreaming && <DiagramFormationPulse />}
      </span>
      {isStreaming && <Sparkles className="animate-breathe text-muted-foreground" />}
    </div>
  );
}

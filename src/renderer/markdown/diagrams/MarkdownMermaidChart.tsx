import { useEffect, useId, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { useTheme } from "@/renderer/kit/theme";
import { getMarkdownMessages } from "../markdownMessages";
import { drawMermaid, type MermaidDrawing } from "./drawMermaid";
import { MarkdownDiagramCard } from "./MarkdownDiagramCard";
import { diagramFileBaseName, diagramTitle } from "./mermaidNames";
import { svgAddress } from "./saveDiagram";

/** Whether a drawing can be shown as a picture, which must be flawless XML. */
function isXml(svg: string) {
  const page = new DOMParser().parseFromString(svg, "image/svg+xml");
  return !page.querySelector("parsererror");
}

function MermaidRenderFallback() {
  const text = getMarkdownMessages(useLocale().locale);
  return (
    <div role="status" aria-live="polite" className="flex items-start gap-3 rounded-lg border p-3">
      <span
        aria-hidden
        className="grid size-8 shrink-0 place-items-center rounded-md bg-muted text-muted-foreground"
      >
        ⌁
      </span>
      <span className="text-ui">
        <b className="block">{text.diagramFailed}</b>
        <span className="text-muted-foreground">{text.diagramFailedDetail}</span>
      </span>
    </div>
  );
}

/** A diagram of a text, drawn as a picture. Its last drawing stays until the next one is ready. */
export function MarkdownMermaidChart({ code }: { code: string }) {
  const text = getMarkdownMessages(useLocale().locale);
  const isDark = useTheme().resolved === "dark";
  const id = `markdown-mermaid-${useId().replace(/[^\w-]/g, "")}`;
  const [drawing, setDrawing] = useState<MermaidDrawing | "failed">();

  useEffect(() => {
    let isCurrent = true;
    drawMermaid(id, code, isDark)
      .then((drawn) => {
        if (!isXml(drawn.svg)) throw new Error("图表格式无法在当前页面显示");
        if (isCurrent) setDrawing(drawn);
      })
      .catch((error: Error) => {
        console.warn("Mermaid rendering skipped:", error.message);
        if (isCurrent) setDrawing("failed");
      });
    return () => {
      isCurrent = false;
    };
  }, [id, code, isDark]);

  if (!drawing) {
    return (
      <div
        role="img"
        aria-label={text.loading}
        className="h-32 animate-breathe rounded-lg bg-muted"
      />
    );
  }
  const title = diagramTitle(code);
  const card = {
    source: code,
    sourceLabel: text.mermaidSource,
    fileBaseName: diagramFileBaseName(code),
    previewLabel: title,
  };
  if (drawing === "failed") {
    return (
      <MarkdownDiagramCard {...card}>
        <MermaidRenderFallback />
      </MarkdownDiagramCard>
    );
  }
  return (
    <MarkdownDiagramCard {...card} imageSvg={drawing.svg}>
      <img
        src={svgAddress(drawing.svg)}
        alt={title}
        width={drawing.width}
        height={drawing.height}
        draggable={false}
        className="mx-auto h-auto max-w-full select-none"
      />
    </MarkdownDiagramCard>
  );
}

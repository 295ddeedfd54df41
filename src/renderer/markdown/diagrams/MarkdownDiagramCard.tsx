import { Download, Expand, ImageDown } from "lucide-react";
import type { ReactNode } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders } from "@/renderer/i18n/messageTable";
import { CopyButton } from "@/renderer/kit/CopyButton";
import { IconButton } from "@/renderer/kit/IconButton";
import { PictureSourceContext } from "@/renderer/kit/images/displaySource";
import {
  MarkdownImageLightboxProvider,
  useMarkdownImageLightboxTrigger,
} from "@/renderer/kit/images/gallery";
import { getMarkdownMessages } from "../markdownMessages";
import { downloadPng, downloadSvg, svgAddress } from "./saveDiagram";

interface MarkdownDiagramCardProps {
  /** The text of the fence as it is written. */
  source: string;
  /** What that text is called. */
  sourceLabel: string;
  /** Missing until the drawing is finished, and when it has failed. */
  imageSvg?: string;
  fileBaseName: string;
  previewLabel: string;
  children: ReactNode;
}

type Card = Omit<MarkdownDiagramCardProps, "children">;

/** Shows while the pointer or the focus is in the card; in narrow windows there is no room for it. */
function Toolbar({ source, sourceLabel, children }: Card & { children?: ReactNode }) {
  const text = getMarkdownMessages(useLocale().locale);
  return (
    <div
      role="toolbar"
      aria-label={text.tools}
      className="pointer-events-none absolute top-1.5 right-1.5 flex rounded-lg bg-popover p-0.5 opacity-0 shadow-popover transition-opacity group-has-focus-visible/diagram:pointer-events-auto group-has-focus-visible/diagram:opacity-100 group-hover/diagram:pointer-events-auto group-hover/diagram:opacity-100 max-md:hidden"
    >
      <CopyButton
        text={source}
        label={fillPlaceholders(text.copySource, { name: sourceLabel })}
        copiedLabel={text.copiedSource}
        copiedForMs={1200}
      />
      {children}
    </div>
  );
}

function ToolsOfDrawing({ svg, ...card }: Card & { svg: string }) {
  const text = getMarkdownMessages(useLocale().locale);
  const enlarge = useMarkdownImageLightboxTrigger(svgAddress(svg), card.previewLabel);
  function savePng() {
    downloadPng(svg, card.fileBaseName).catch((error) => console.warn("[diagram]", error));
  }
  return (
    <>
      <Toolbar {...card}>
        <IconButton
          size="icon-xs"
          label={text.saveSvg}
          onClick={() => downloadSvg(svg, card.fileBaseName)}
        >
          <Download />
        </IconButton>
        <IconButton size="icon-xs" label={text.savePng} onClick={savePng}>
          <ImageDown />
        </IconButton>
        <IconButton
          size="icon-xs"
          label={text.enlargeShort}
          aria-label={text.enlarge}
          onClick={enlarge}
        >
          <Expand />
        </IconButton>
      </Toolbar>
      <div className="flex justify-end md:hidden">
        <IconButton label={text.savePng} onClick={savePng}>
          <ImageDown />
        </IconButton>
        <IconButton label={text.fullScreen} onClick={enlarge}>
          <Expand />
        </IconButton>
      </div>
    </>
  );
}

/** The frame of a chart or diagram: its source can be copied, its drawing saved and enlarged. */
export function MarkdownDiagramCard({ children, ...card }: MarkdownDiagramCardProps) {
  return (
    <PictureSourceContext value={null}>
      <MarkdownImageLightboxProvider sourceKey={card.source}>
        <figure
          data-markdown-block="diagram"
          className="group/diagram relative rounded-lg border border-transparent transition-colors has-focus-visible:border-border hover:border-border"
        >
          {children}
          {card.imageSvg ? <ToolsOfDrawing svg={card.imageSvg} {...card} /> : <Toolbar {...card} />}
        </figure>
      </MarkdownImageLightboxProvider>
    </PictureSourceContext>
  );
}

import { init } from "echarts";
import { useEffect, useMemo, useRef, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { fillPlaceholders } from "@/renderer/i18n/messageTable";
import { cn } from "@/renderer/kit/classes";
import type { Size } from "@/renderer/kit/images/zoom";
import { useTheme } from "@/renderer/kit/theme";
import { getMarkdownMessages } from "../markdownMessages";
import { type ChartColours, darkChart, lightChart } from "./chartColours";
import { layOutChart } from "./chartLayout";
import {
  ChartOptionError,
  chartFileBaseName,
  parseEchartsOption,
  type Settings,
} from "./chartOption";
import { MarkdownDiagramCard } from "./MarkdownDiagramCard";
import { type PieLegendEntry, pieLegendEntries } from "./pieLegend";

interface Drawing {
  /** Missing until the chart has come to rest. */
  svg?: string;
  /** The colours of the slices that are listed below. */
  sliceColours?: string[];
  error?: unknown;
}

/** The whole chart by itself, as it is saved and enlarged. A narrow pane does not make it small. */
function drawPicture(option: Settings, shown: Size, colours: ChartColours) {
  const size = { width: Math.max(shown.width, 900), height: Math.max(shown.height, 480) };
  const picture = init(null, colours.theme, { renderer: "svg", ssr: true, ...size });
  picture.setOption(layOutChart(option, size, colours, true));
  const svg = picture.renderToSVGString();
  picture.dispose();
  return svg;
}

/** Draws the chart into an element, anew whenever that changes its size. */
function useChart(option: Settings | null, colours: ChartColours) {
  const area = useRef<HTMLDivElement>(null);
  const [drawing, setDrawing] = useState<Drawing>({});

  useEffect(() => {
    const element = area.current;
    if (!element || !option) return;
    setDrawing({});
    const chart = init(element, colours.theme, { renderer: "svg" });
    const sizeOfChart = () => ({ width: chart.getWidth(), height: chart.getHeight() });
    let isSaved = false;
    // It also comes to rest after each tooltip.
    chart.on("finished", () => {
      if (isSaved) return;
      isSaved = true;
      const svg = drawPicture(option, sizeOfChart(), colours);
      setDrawing((drawn) => ({ ...drawn, svg }));
    });
    const sizes = new ResizeObserver(() => {
      try {
        isSaved = false;
        chart.resize();
        chart.setOption(layOutChart(option, sizeOfChart(), colours), { notMerge: true });
        const sliceColours = pieLegendEntries(option).map(({ seriesIndex, dataIndex }) =>
          String(chart.getVisual({ seriesIndex, dataIndex }, "color")),
        );
        setDrawing((drawn) => ({ ...drawn, sliceColours }));
      } catch (error) {
        setDrawing({ error });
      }
    });
    sizes.observe(element);
    return () => {
      sizes.disconnect();
      chart.dispose();
    };
  }, [option, colours]);

  return { area, ...drawing };
}

interface PieChartLegendProps {
  entries: PieLegendEntry[];
  colours: string[];
}

function PieChartLegend({ entries, colours }: PieChartLegendProps) {
  return (
    <ul className="grid list-none gap-x-6 gap-y-1 border-t p-3 text-ui sm:grid-cols-2">
      {entries.map(({ name, value, seriesIndex, dataIndex }, index) => (
        <li key={`${seriesIndex}-${dataIndex}`} className="m-0 flex items-baseline gap-2">
          <span className="size-2 shrink-0 rounded-xs" style={{ background: colours[index] }} />
          <span className="min-w-0 flex-1">{name}</span>
          <span className="whitespace-nowrap tabular-nums">{value}</span>
        </li>
      ))}
    </ul>
  );
}

/** A chart of a text, from its options as JSON. */
export function MarkdownEchartsChart({ optionJson }: { optionJson: string }) {
  const text = getMarkdownMessages(useLocale().locale);
  const colours = useTheme().resolved === "dark" ? darkChart : lightChart;
  const read = useMemo(() => {
    try {
      return { option: parseEchartsOption(optionJson) };
    } catch (error) {
      return { option: null, error };
    }
  }, [optionJson]);
  const { area, svg, sliceColours = [], error = read.error } = useChart(read.option, colours);

  if (error) {
    const message =
      error instanceof ChartOptionError
        ? fillPlaceholders(text[error.reason], { name: error.subject })
        : (error as Error).message;
    return (
      <div className="rounded-lg border border-destructive/25 bg-destructive/6 p-3 text-ui">
        <b className="text-destructive">{text.chartFailed}</b>
        <pre className="whitespace-pre-wrap font-sans">
          {message || (read.option ? text.chartUndrawn : text.chartUnread)}
        </pre>
      </div>
    );
  }
  const slices = pieLegendEntries(read.option ?? {});
  return (
    <MarkdownDiagramCard
      source={optionJson}
      sourceLabel={text.chartSource}
      imageSvg={svg}
      fileBaseName={chartFileBaseName(read.option ?? {})}
      previewLabel={text.chartPreview}
    >
      <div
        ref={area}
        role="img"
        aria-label={svg ? text.chartPreview : text.loading}
        className={cn(
          "w-full",
          slices.length
            ? "h-72 md:h-[clamp(18rem,30vw,28rem)]"
            : "h-76 md:h-[clamp(18rem,32vw,30rem)]",
        )}
      />
      {slices.length > 0 && <PieChartLegend entries={slices} colours={sliceColours} />}
    </MarkdownDiagramCard>
  );
}

import { init } from "echarts";
import { useEffect, useMemo, useRef, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { useTheme } from "@/renderer/kit/theme";
import { getMarkdownMessages } from "../markdownMessages";
import { type ChartColours, darkChart, lightChart } from "./chartColours";
import { layOutChart, pieLegendEntries } from "./chartLayout";
import {
  ChartOptionError,
  chartFileBaseName,
  parseEchartsOption,
  type Settings,
} from "./chartOption";
import { MarkdownDiagramCard } from "./MarkdownDiagramCard";

interface Drawing {
  /** Missing until the chart has come to rest. */
  svg?: string;
  error?: unknown;
}

/** Draws the chart into an element, anew whenever that changes its width. */
function useChart(option: Settings | null, colours: ChartColours) {
  const area = useRef<HTMLDivElement>(null);
  const [drawing, setDrawing] = useState<Drawing>({});

  useEffect(() => {
    const element = area.current;
    if (!element || !option) return;
    setDrawing({});
    const chart = init(element, null, { renderer: "svg" });
    let isSaved = false;
    // It also comes to rest after each tooltip, which belongs in no picture.
    chart.on("finished", () => {
      if (!isSaved) setDrawing({ svg: chart.renderToSVGString() });
      isSaved = true;
    });
    const sizes = new ResizeObserver(() => {
      try {
        isSaved = false;
        chart.resize();
        chart.setOption(layOutChart(option, chart.getWidth(), colours), { notMerge: true });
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
  entries: ReturnType<typeof pieLegendEntries>;
  colours: ChartColours;
}

function PieChartLegend({ entries, colours }: PieChartLegendProps) {
  return (
    <ul className="grid list-none gap-x-6 gap-y-1 border-t p-3 text-ui sm:grid-cols-2">
      {entries.map(({ name, value }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: slices may share name and value
        <li key={index} className="m-0 flex items-baseline gap-2">
          <span
            className="size-2 shrink-0 rounded-xs"
            style={{ background: colours.series[index % colours.series.length] }}
          />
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
  const { area, svg, error = read.error } = useChart(read.option, colours);

  if (error) {
    const message =
      error instanceof ChartOptionError ? text[error.reason] : (error as Error).message;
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
      {slices.length > 0 && <PieChartLegend entries={slices} colours={colours} />}
    </MarkdownDiagramCard>
  );
}

import type { ChartColours } from "./chartColours";
import { compactAxisNumber, resolveJsonAxisLabelFormatter } from "./chartNumbers";
import { asList, asRecord, isSettings, type Settings } from "./chartOption";

interface Layout {
  colours: ChartColours;
  /** The width of the chart in pixels. */
  width: number;
  isCompact: boolean;
  hasTitle: boolean;
  /** The slices are listed below the chart instead of in it. */
  hasPieLegend: boolean;
}

const hasVisibleComponent = (component: unknown) =>
  Boolean(component) && asRecord(component).show !== false;

/** Rewrites a component that may be given once or as a list. */
function eachOf(component: unknown, rewrite: (settings: Settings) => Settings) {
  const rewriteOne = (one: unknown) => (isSettings(one) ? rewrite(one) : one);
  return Array.isArray(component) ? component.map(rewriteOne) : rewriteOne(component);
}

/** The slices of all pies, with what they stand for. */
export function pieLegendEntries(option: Settings) {
  if (!hasVisibleComponent(option.legend)) return [];
  return asList(option.series).flatMap((series) => {
    const { type, data } = asRecord(series);
    if (type !== "pie" || !Array.isArray(data)) return [];
    return data.flatMap((item) => {
      const { name, value } = asRecord(item);
      const isShown = typeof value === "string" || typeof value === "number";
      return typeof name === "string" && name.trim() && isShown
        ? [{ name: name.trim(), value: String(value) }]
        : [];
    });
  });
}

function hasMultilineCategoryLabels(option: Settings) {
  return asList(option.xAxis).some((axis) => {
    const { data } = asRecord(axis);
    return (
      Array.isArray(data) && data.some((label) => typeof label === "string" && /\s/.test(label))
    );
  });
}

function normalizedTitle(title: unknown, { isCompact, width, colours }: Layout) {
  return eachOf(title, (settings) => ({
    ...settings,
    left: "center",
    top: isCompact ? 8 : 14,
    ...(isCompact && { width: Math.max(180, width - 48) }),
    textStyle: {
      ...asRecord(settings.textStyle),
      color: colours.text,
      fontSize: isCompact ? 16 : 18,
      fontWeight: 600,
      ...(isCompact && { overflow: "truncate", lineHeight: 20 }),
    },
    subtextStyle: {
      ...asRecord(settings.subtextStyle),
      color: colours.subtitle,
      fontSize: isCompact ? 11 : 12,
      ...(isCompact && { lineHeight: 16 }),
    },
  }));
}

function normalizedLegend(legend: unknown, layout: Layout) {
  const { isCompact, hasTitle, hasPieLegend, colours } = layout;
  return eachOf(legend, (settings) => {
    if (hasPieLegend) return { ...settings, show: false };
    return {
      ...settings,
      left: "center",
      top: isCompact ? (hasTitle ? 60 : 12) : 48,
      itemWidth: isCompact ? 10 : 12,
      itemHeight: 8,
      itemGap: isCompact ? 10 : 16,
      textStyle: {
        ...asRecord(settings.textStyle),
        color: colours.legend,
        fontSize: isCompact ? 11 : 12,
        ...(isCompact && { lineHeight: 14 }),
      },
    };
  });
}

function normalizedPieSeries(series: unknown, { isCompact, hasPieLegend }: Layout) {
  if (!hasPieLegend) return series;
  return eachOf(series, (settings) => {
    if (settings.type !== "pie") return settings;
    return {
      ...settings,
      center: ["50%", isCompact ? "54%" : "52%"],
      radius: isCompact ? ["35%", "56%"] : ["39%", "61%"],
      label: { ...asRecord(settings.label), show: false },
      labelLine: { ...asRecord(settings.labelLine), show: false },
    };
  });
}

function responsiveGrid(option: Settings, { isCompact, hasTitle, hasPieLegend }: Layout) {
  // Several grids share the room as their author has decided.
  if (Array.isArray(option.grid) && option.grid.length > 1) return option.grid;
  const { left, right, top, bottom, width, height, containLabel, ...own } = asRecord(option.grid);
  const hasLegend = hasVisibleComponent(option.legend) && !hasPieLegend;
  const compactTop = hasLegend ? (hasTitle ? 96 : 48) : hasTitle ? 68 : 28;
  const wideTop = hasLegend ? 96 : hasTitle ? 68 : 32;
  const compactBottom = hasMultilineCategoryLabels(option) ? 62 : 28;
  return {
    ...own,
    left: isCompact ? 8 : 64,
    right: isCompact ? 38 : 32,
    top: isCompact ? compactTop : wideTop,
    bottom: isCompact ? compactBottom : 52,
    containLabel: true,
  };
}

function inColours(axis: Settings, colours: ChartColours): Settings {
  const line = (part: unknown, color: string) => ({
    ...asRecord(part),
    lineStyle: { ...asRecord(asRecord(part).lineStyle), color },
  });
  return {
    ...axis,
    nameTextStyle: { ...asRecord(axis.nameTextStyle), color: colours.axisLabel },
    axisLine: line(axis.axisLine, colours.axisLine),
    axisTick: line(axis.axisTick, colours.axisLine),
    axisLabel: { ...asRecord(axis.axisLabel), color: colours.axisLabel },
    splitLine: line(axis.splitLine, colours.splitLine),
  };
}

/** "8/27 周三" takes two lines. */
function inTwoLines(label: unknown) {
  return String(label)
    .trim()
    .replace(/^(\S+)\s+/, "$1\n");
}

const MOST_CATEGORY_LABELS = 7;

function normalizedXAxis(axes: unknown, { isCompact, colours }: Layout) {
  return eachOf(axes, (axis) => {
    const dressed = inColours(axis, colours);
    const count = Array.isArray(axis.data) ? axis.data.length : 0;
    const axisLabel = {
      ...asRecord(dressed.axisLabel),
      interval: Math.max(0, Math.ceil(count / MOST_CATEGORY_LABELS) - 1),
      hideOverlap: false,
      align: "center",
      ...(isCompact && { margin: 10, fontSize: 11, lineHeight: 14, formatter: inTwoLines }),
    };
    return { ...dressed, axisLabel };
  });
}

const SHORT_NAME = 5;

function normalizedYAxis(axes: unknown, { isCompact, colours }: Layout) {
  return eachOf(axes, (axis) => {
    const dressed = inColours(axis, colours);
    const isShort = typeof axis.name === "string" && axis.name.trim().length <= SHORT_NAME;
    const label = asRecord(dressed.axisLabel);
    const axisLabel = isCompact
      ? { ...label, margin: 6, fontSize: 11, formatter: compactAxisNumber }
      : { ...label, formatter: resolveJsonAxisLabelFormatter(label.formatter) };
    return { ...dressed, ...(isShort ? { name: "" } : { nameGap: 10 }), axisLabel };
  });
}

/** The option so that its chart fits a card of the given width and the theme. */
export function layOutChart(option: Settings, width: number, colours: ChartColours): Settings {
  const hasPieLegend = pieLegendEntries(option).length > 0;
  const isCompact = width < (hasPieLegend ? 1024 : 720);
  const hasTitle = hasVisibleComponent(option.title);
  const layout = { colours, width, isCompact, hasTitle, hasPieLegend };
  const given = {
    title: normalizedTitle(option.title, layout),
    legend: normalizedLegend(option.legend, layout),
    series: normalizedPieSeries(option.series, layout),
    xAxis: normalizedXAxis(option.xAxis, layout),
    yAxis: normalizedYAxis(option.yAxis, layout),
  };
  return {
    ...option,
    ...Object.fromEntries(Object.entries(given).filter(([, component]) => component !== undefined)),
    backgroundColor: "transparent",
    color: colours.series,
    textStyle: { ...asRecord(option.textStyle), color: colours.text },
    grid: responsiveGrid(option, layout),
    tooltip: {
      ...asRecord(option.tooltip),
      renderMode: "richText",
      confine: true,
      backgroundColor: colours.tooltip,
      borderColor: colours.tooltipBorder,
      textStyle: { ...asRecord(asRecord(option.tooltip).textStyle), color: colours.tooltipText },
    },
  };
}

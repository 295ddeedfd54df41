import type { Size } from "@/renderer/kit/images/zoom";
import type { ChartColours } from "./chartColours";
import { axisNumber, compactAxisNumber, resolveJsonAxisLabelFormatter } from "./chartNumbers";
import { asList, asRecord, hasVisibleComponent, isSettings, type Settings } from "./chartOption";
import { pieLegendEntries } from "./pieLegend";

interface Frame extends Size {
  colours: ChartColours;
  isCompact: boolean;
  /** Whether the slices of pies are told apart without a legend in the chart. */
  hasPieLegend: boolean;
  /** On the slices themselves, since nothing stands below a picture. */
  hasPieLabels: boolean;
  legendTop: number;
  /** Below the title and the legend. */
  plotTop: number;
}

/** Rewrites a component that may be given once or as a list. */
function eachOf(component: unknown, rewrite: (settings: Settings, index: number) => Settings) {
  const rewriteOne = (one: unknown, index: number) => (isSettings(one) ? rewrite(one, index) : one);
  return Array.isArray(component) ? component.map(rewriteOne) : rewriteOne(component, 0);
}

const TITLE_LINE = 22;
const SUBTITLE_LINE = 16;
const LEGEND_LINE = 24;
const MARGIN = 12;

const linesOf = (text: unknown) => (text ? String(text).split("\n").length : 0);

/** Title, legend and plot stand below one another. */
function headOf(option: Settings, hasPieLegend: boolean) {
  const { text, subtext } = asRecord(hasVisibleComponent(option.title) && option.title);
  const title = linesOf(text) * TITLE_LINE + linesOf(subtext) * SUBTITLE_LINE;
  const legendTop = MARGIN + (title && title + 6);
  const hasLegend = hasVisibleComponent(option.legend) && !hasPieLegend;
  return { legendTop, plotTop: legendTop + (hasLegend ? LEGEND_LINE : 0) + 4 };
}

function normalizedTitle(title: unknown, { isCompact, width, colours }: Frame) {
  // Several titles name the charts below them.
  const place = !Array.isArray(title) && { left: "center", top: MARGIN };
  return eachOf(title, (settings) => ({
    ...settings,
    ...place,
    padding: 0,
    itemGap: 0,
    textStyle: {
      ...asRecord(settings.textStyle),
      color: colours.text,
      fontSize: isCompact ? 16 : 18,
      fontWeight: 600,
      lineHeight: TITLE_LINE,
      width: width - 4 * MARGIN,
      overflow: "truncate",
    },
    subtextStyle: {
      ...asRecord(settings.subtextStyle),
      color: colours.subtitle,
      fontSize: isCompact ? 11 : 12,
      lineHeight: SUBTITLE_LINE,
    },
  }));
}

function normalizedLegend(legend: unknown, frame: Frame) {
  const { isCompact, colours, hasPieLegend, legendTop } = frame;
  return eachOf(legend, ({ right, bottom, ...settings }) => ({
    ...settings,
    ...(hasPieLegend && { show: false }),
    // It keeps to one line, in which the reader can leaf.
    type: "scroll",
    orient: "horizontal",
    left: "center",
    top: legendTop,
    padding: [0, MARGIN],
    itemWidth: isCompact ? 10 : 12,
    itemHeight: 8,
    itemGap: isCompact ? 10 : 16,
    textStyle: {
      ...asRecord(settings.textStyle),
      color: colours.legend,
      fontSize: isCompact ? 11 : 12,
    },
  }));
}

/** Room for what else may stand below the plot. */
function bottomOf({ visualMap, dataZoom }: Settings) {
  const hasControls = [...asList(visualMap), ...asList(dataZoom)].some(
    (control) => isSettings(control) && control.show !== false && control.type !== "inside",
  );
  return hasControls ? 5 * MARGIN : MARGIN;
}

/** The middle and half the height of the place below the head. */
function circleOf({ width, height, plotTop }: Frame, bottom: number) {
  const radius = Math.max(0, Math.min(width, height - plotTop - bottom) / 2);
  return { center: [width / 2, plotTop + radius], radius };
}

const IN_BOXES = ["pie", "funnel", "sankey", "tree", "treemap", "graph"];
const ROUND = ["gauge", "sunburst"];

function placeOf(type: unknown, isAlone: boolean, frame: Frame, bottom: number) {
  // Below a treemap stands the way to what it shows.
  const below = type === "treemap" ? bottom + LEGEND_LINE : bottom;
  if (IN_BOXES.includes(String(type))) return { top: frame.plotTop, bottom: below };
  return ROUND.includes(String(type)) && isAlone ? circleOf(frame, bottom) : {};
}

function pieOf(series: Settings, isAlone: boolean, { isCompact, hasPieLabels }: Frame) {
  const hidden = !hasPieLabels && { show: false };
  // The labels stand around the pie.
  const inner = hasPieLabels ? "34%" : "45%";
  const outer = hasPieLabels ? "56%" : "78%";
  const radius = hasPieLabels && !Array.isArray(series.radius) ? outer : [inner, outer];
  const isFitted = isAlone && (isCompact || !hasPieLabels);
  return {
    ...series,
    ...(isFitted && { center: ["50%", "50%"], radius }),
    label: { formatter: "{b} {c}", ...asRecord(series.label), ...hidden },
    labelLine: { ...asRecord(series.labelLine), ...hidden },
  };
}

function normalizedSeries(option: Settings, frame: Frame) {
  const list = asList(option.series).map(asRecord);
  return eachOf(option.series, (settings) => {
    const { type, label, markLine } = settings;
    const isAlone = list.filter((other) => other.type === type).length === 1;
    const series = {
      ...settings,
      ...placeOf(type, isAlone, frame, bottomOf(option)),
      ...(isSettings(markLine) && {
        // Beyond the end of its line the label would be cut off.
        markLine: { ...markLine, label: { position: "insideEndTop", ...asRecord(markLine.label) } },
      }),
    };
    if (type === "pie") return pieOf(series, isAlone, frame);
    if (type === "graph") return { ...series, color: frame.colours.series };
    if (type === "treemap") {
      return { ...series, label: { color: frame.colours.onSeries, ...asRecord(label) } };
    }
    // Beside the lines that lead to them the names could not be read.
    const above = { color: frame.colours.text, position: "top", distance: 6 };
    return type === "tree" ? { ...series, label: { ...above, ...asRecord(label) } } : series;
  });
}

function normalizedRadar(radar: unknown, frame: Frame) {
  const { center, radius } = circleOf(frame, MARGIN);
  return eachOf(radar, (settings) => ({
    ...settings,
    // Several share the room as their author has decided; the names stand around each.
    ...(!Array.isArray(radar) && { center, radius: radius - 2 * MARGIN }),
    axisName: { ...asRecord(settings.axisName), color: frame.colours.axisLabel },
  }));
}

function responsiveGrid(option: Settings, { plotTop }: Frame) {
  // Several grids share the room as their author has decided.
  if (Array.isArray(option.grid) && option.grid.length > 1) return option.grid;
  const { left, right, top, bottom, width, height, containLabel, ...own } = asRecord(option.grid);
  const hasValuesOnTheRight = asList(option.series).some(
    (series) => asRecord(asRecord(series).label).position === "right",
  );
  return {
    ...own,
    left: MARGIN,
    right: (hasValuesOnTheRight ? 4 : 2) * MARGIN,
    top: plotTop + MARGIN,
    bottom: bottomOf(option),
    // The labels and names of the axes count, too.
    outerBoundsMode: "same",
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
    splitLine: line(axis.splitLine, colours.splitLine),
  };
}

/** The labels of an axis: the author's own numbers, else such as can be read at a glance. */
function labelsOf(axis: Settings, { isCompact, colours }: Frame) {
  const own = asRecord(axis.axisLabel);
  const isNumeric = axis.type === undefined ? !axis.data : axis.type === "value";
  const numbers = isNumeric && (isCompact ? compactAxisNumber : axisNumber);
  return {
    ...own,
    color: colours.axisLabel,
    formatter: resolveJsonAxisLabelFormatter(own.formatter) ?? (numbers || undefined),
    ...(isCompact && { fontSize: 11, lineHeight: 14 }),
  };
}

const MOST_CATEGORY_LABELS = 7;

function normalizedXAxis(axes: unknown, frame: Frame) {
  return eachOf(axes, (axis) => {
    const dressed = {
      ...inColours(axis, frame.colours),
      nameLocation: "middle",
      axisLabel: labelsOf(axis, frame),
    };
    const count = Array.isArray(axis.data) ? axis.data.length : 0;
    if (!count) return dressed;
    const every = Math.ceil(count / MOST_CATEGORY_LABELS);
    // A label that is longer than its place goes on in the next line.
    const width = ((frame.width - 6 * MARGIN) / Math.ceil(count / every)) * 0.92;
    const place = {
      interval: every - 1,
      hideOverlap: false,
      align: "center",
      width,
      overflow: "break",
    };
    return { ...dressed, axisLabel: { ...dressed.axisLabel, ...place } };
  });
}

const LONG_LABEL = 12;

function normalizedYAxis(axes: unknown, frame: Frame) {
  return eachOf(axes, (axis, index) => {
    const dressed = inColours(axis, frame.colours);
    const hasLongLabels = asList(axis.data).some((label) => String(label).length > LONG_LABEL);
    return {
      ...dressed,
      nameGap: MARGIN,
      // Within the chart, on whichever side the axis stands.
      nameTextStyle: { ...asRecord(dressed.nameTextStyle), align: index ? "right" : "left" },
      axisLabel: {
        ...labelsOf(axis, frame),
        ...(hasLongLabels && { width: frame.width / 3, overflow: "truncate" }),
      },
    };
  });
}

/**
 * The option so that its chart fits a card of the given size and the theme. As a picture it has to
 * say everything by itself.
 */
export function layOutChart(
  option: Settings,
  size: Size,
  colours: ChartColours,
  isPicture = false,
): Settings {
  const hasPieLegend = pieLegendEntries(option).length > 0;
  const frame = {
    ...size,
    colours,
    hasPieLegend,
    isCompact: size.width < (hasPieLegend ? 1024 : 720),
    hasPieLabels: isPicture || !hasPieLegend,
    ...headOf(option, hasPieLegend),
  };
  const given = {
    title: normalizedTitle(option.title, frame),
    legend: normalizedLegend(option.legend, frame),
    series: normalizedSeries(option, frame),
    radar: normalizedRadar(option.radar, frame),
    xAxis: normalizedXAxis(option.xAxis, frame),
    yAxis: normalizedYAxis(option.yAxis, frame),
  };
  return {
    ...option,
    ...Object.fromEntries(Object.entries(given).filter(([, component]) => component !== undefined)),
    ...(isPicture && { animation: false }),
    backgroundColor: "transparent",
    color: colours.series,
    textStyle: { ...asRecord(option.textStyle), color: colours.text },
    grid: responsiveGrid(option, frame),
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

const LIGHT_CHART_COLORS = [
  "#c99523",
  "#4f76c9",
  "#328d81",
  "#bd674f",
  "#8069b0",
  "#4186ad",
  "#6f9d4c",
  "#c78636",
];

const DARK_CHART_COLORS = [
  "#e8c875",
  "#7fa9ef",
  "#72c6b7",
  "#d98a78",
  "#b6a7d9",
  "#79b9d8",
  "#a4c77b",
  "#e3a75f",
];

export const lightChart = {
  /** The renderer's own theme, for all that has no colour below. */
  theme: "default",
  series: LIGHT_CHART_COLORS,
  onSeries: "#ffffff",
  text: "#303038",
  tooltipText: "#303038",
  subtitle: "#73737d",
  legend: "#73737d",
  axisLabel: "#55545c",
  axisLine: "#77757d",
  splitLine: "#dedde2",
  tooltip: "#ffffff",
  tooltipBorder: "#d9d9d9",
};

export type ChartColours = typeof lightChart;

export const darkChart: ChartColours = {
  theme: "dark",
  series: DARK_CHART_COLORS,
  onSeries: "#1e1d21",
  text: "#f2f0f5",
  tooltipText: "#f5f3f7",
  subtitle: "#bcb8c5",
  legend: "#c7c3ce",
  axisLabel: "#d5d1da",
  axisLine: "#aaa6b2",
  splitLine: "#44414b",
  tooltip: "#2b2931",
  tooltipBorder: "#706c78",
};

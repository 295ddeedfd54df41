import type { InitializeConfig } from "mermaid";
import { darkChart, lightChart } from "./chartColours";

/** What the text of a diagram cannot change. */
const MERMAID_SECURE_CONFIG = [
  "secure",
  "securityLevel",
  "startOnLoad",
  "maxTextSize",
  "suppressErrorRendering",
  "maxEdges",
  "theme",
  "themeVariables",
  "themeCSS",
  "fontFamily",
  "altFontFamily",
  "layout",
  "look",
  "htmlLabels",
  "flowchart",
  "sequence",
  "gantt",
  "pie",
  "state",
];

export const MAX_TEXT_SIZE = 16_000;

const light = {
  background: "#ffffff",
  primaryColor: "#f5f5f5",
  primaryTextColor: "#252525",
  primaryBorderColor: "#d9d9d9",
  lineColor: "#5e5e5e",
  secondaryColor: "#ffffff",
  tertiaryColor: "#ededed",
  actorBkg: "#f5f5f5",
  actorBorder: "#d9d9d9",
  actorTextColor: "#252525",
  actorLineColor: "#8e8e8e",
  signalColor: "#a85f3a",
  signalTextColor: "#343434",
  edgeLabelBackground: "#ffffff",
  labelBoxBkgColor: "#ffffff",
  labelBackgroundColor: "#ffffff",
  labelBoxBorderColor: "#d9d9d9",
  labelTextColor: "#343434",
  pie1: "#a85f3a",
  pie2: "#8e8e8e",
  pie3: "#b5b5b5",
  pie4: "#d9d9d9",
  sequenceNumberColor: "#ffffff",
  xyChart: { plotColorPalette: lightChart.series.join() },
};

const dark = {
  background: "#1e1e1e",
  primaryColor: "#38373d",
  primaryTextColor: "#f5f4f6",
  primaryBorderColor: "#62616a",
  lineColor: "#b8b6be",
  secondaryColor: "#2b2a30",
  tertiaryColor: "#403e46",
  actorBkg: "#38373d",
  actorBorder: "#62616a",
  actorTextColor: "#f5f4f6",
  actorLineColor: "#8f8d96",
  signalColor: "#e8c875",
  signalTextColor: "#f5f4f6",
  edgeLabelBackground: "#1e1e1e",
  labelBoxBkgColor: "#1e1e1e",
  labelBackgroundColor: "#1e1e1e",
  labelBoxBorderColor: "#62616a",
  labelTextColor: "#f5f4f6",
  pie1: "#e8c875",
  pie2: "#b6a7d9",
  pie3: "#7bb8b2",
  pie4: "#d98976",
  sequenceNumberColor: "#1e1e1e",
  xyChart: { plotColorPalette: darkChart.series.join() },
};

/** Variables whose names end in a number, from 0 on. */
const numbered = (name: string, values: string[]) =>
  Object.fromEntries(values.map((value, index) => [name + index, value]));

const darkBranches = [
  "#bdb1ff",
  "#8bc8e4",
  "#7ed9ca",
  "#e7c873",
  "#efa0bb",
  "#aab9ff",
  "#a9d59c",
  "#efb38c",
  "#9dc9e5",
  "#d1b6ef",
  "#9ed9dc",
  "#e9abc9",
];

const mindmapThemeVariables = {
  mainBkg: "#25242a",
  nodeBorder: "#c8c3d0",
  ...numbered("cScale", [
    "#6e5bb5",
    "#31758e",
    "#2f827a",
    "#8a6a2b",
    "#98566d",
    "#596bc1",
    "#587f4d",
    "#9a6240",
    "#4f7896",
    "#795d9e",
    "#407c83",
    "#8d5c76",
  ]),
  ...numbered("cScaleLabel", Array(12).fill("#f8f7fa")),
  ...numbered("cScaleInv", darkBranches),
  ...numbered("lineColor", darkBranches),
};

const gitGraphThemeVariables = {
  branchLabelColor: "#f8f7fa",
  commitLineColor: "#bbb8c5",
  commitLabelColor: "#eeedf1",
  commitLabelBackground: "#29282f",
  tagLabelColor: "#f8f7fa",
  tagLabelBackground: "#34323b",
  tagLabelBorder: "#aaa6b5",
  ...numbered("git", [
    "#8068d1",
    "#40a8c4",
    "#43a990",
    "#cf9e3f",
    "#c66f91",
    "#7189e8",
    "#72a85d",
    "#d08050",
  ]),
  ...numbered("gitInv", [
    "#c4b8ff",
    "#9ce1f5",
    "#99e1cd",
    "#f0d276",
    "#f2abc2",
    "#b6c5ff",
    "#bce5a9",
    "#f1bd9b",
  ]),
  ...numbered("gitBranchLabel", Array(8).fill("#f8f7fa")),
};

/** Of kinds that draw dark words on a light ground, whatever the theme. */
const otherThemeVariables = {
  excludeBkgColor: dark.tertiaryColor,
  packetStartByteColor: dark.lineColor,
  packetEndByteColor: dark.lineColor,
  packetLabelColor: dark.primaryTextColor,
  packetTitleColor: dark.primaryTextColor,
  packetBlockStrokeColor: dark.primaryBorderColor,
  packetBlockFillColor: dark.primaryColor,
  treeViewLabelColor: dark.primaryTextColor,
  treeViewDirLabelColor: dark.primaryTextColor,
  treeViewLineColor: dark.lineColor,
  vennSetTextColor: dark.primaryTextColor,
  ...numbered("venn", [dark.primaryColor, ...darkBranches.slice(0, 8)]),
  emUiFill: "#4f4d58",
  emProcessorFill: "#6a4f86",
  emReadModelFill: "#3f6f4d",
  emCommandFill: "#3d5f94",
  emEventFill: "#93592f",
  emSwimlaneBackgroundOdd: dark.secondaryColor,
};

export function mermaidConfig(isDark: boolean): InitializeConfig {
  return {
    startOnLoad: false,
    securityLevel: "strict",
    secure: MERMAID_SECURE_CONFIG,
    maxTextSize: MAX_TEXT_SIZE,
    maxEdges: 160,
    suppressErrorRendering: true,
    // As a picture and in other programs a drawing has no variables of a page.
    output: { cssVariables: false },
    theme: "base",
    fontFamily: 'GeistSans, "PingFang SC", "Hiragino Sans GB", "Microsoft YaHei", sans-serif',
    fontSize: 16,
    flowchart: { nodeSpacing: 42, rankSpacing: 52, padding: 14, useMaxWidth: false },
    sequence: { actorMargin: 46, messageMargin: 42, useMaxWidth: false },
    gantt: { fontSize: 14, useMaxWidth: false },
    themeVariables: isDark
      ? {
          darkMode: true,
          ...dark,
          ...mindmapThemeVariables,
          ...gitGraphThemeVariables,
          ...otherThemeVariables,
        }
      : light,
  };
}

import { init } from "echarts";
import { expect, test } from "vitest";
import { darkChart, lightChart } from "./chartColours";
import { layOutChart, pieLegendEntries } from "./chartLayout";
import { compactAxisNumber, resolveJsonAxisLabelFormatter } from "./chartNumbers";
import { chartFileBaseName, parseEchartsOption } from "./chartOption";
import { pngSize } from "./saveDiagram";

test("reads the object and leaves out what is written around it", () => {
  const option = { title: { text: 'a } "b' }, series: [] };
  expect(parseEchartsOption(`\uFEFF ${JSON.stringify(option)}\n以上是图表 {`)).toEqual(option);
  expect(() => parseEchartsOption("[1]")).toThrow("chartNoObjectStart");
  expect(() => parseEchartsOption('{"a": }')).toThrow(/JSON/);
});

test("finds out in time that an object has no end", () => {
  const start = performance.now();
  expect(() => parseEchartsOption(`{"${'\\"'.repeat(100_000)}`)).toThrow(/JSON/);
  expect(performance.now() - start).toBeLessThan(500);
});

test("keeps nothing that acts, at any depth", () => {
  const written = {
    title: {
      text: "x",
      link: "javascript:act()",
      sublink: "https://example.com",
      subtarget: "self",
    },
    toolbox: { feature: { restore: {}, dataView: { lang: ["<img src=x onerror=act()>"] } } },
    baseOption: { tooltip: [{ formatter: "<img src=x onerror=act()>", renderMode: "html" }] },
    graphic: { style: { image: "file://server/a.png" } },
    series: [
      { type: "sankey", links: [{ source: "a", target: "b" }], data: [{ link: "file:///" }] },
      { type: "line", symbol: "image:////server/a.png", symbolSize: 8 },
    ],
  };
  expect(parseEchartsOption(JSON.stringify(written))).toEqual({
    title: { text: "x", sublink: "https://example.com", subtarget: "new" },
    toolbox: { feature: { restore: {} } },
    baseOption: { tooltip: [{ formatter: "<img src=x onerror=act()>", renderMode: "richText" }] },
    series: [
      { type: "sankey", links: [{ source: "a", target: "b" }], data: [{}] },
      { type: "line", symbolSize: 8 },
    ],
    graphic: { style: {} },
  });
});

test.each([
  [25_000, "2.5万"],
  ["10000", "1万"],
  [1500, "1.5千"],
  [999, "999"],
  [9999.5, "10千"],
  [-1250, "-1.2千"],
  ["周一", "周一"],
  [null, "0"],
])("shows %s as %s where there is little room", (value, text) => {
  expect(compactAxisNumber(value)).toBe(text);
});

test.each([
  ["function (value) { return value / 10000 + '万'; }", "2.5万"],
  ['v => v / 1000 + " k"', "25 k"],
  ["(v) => v / 0 + '万'", null],
  ["(v) => act(v) / 1 + ''", null],
  ["{value} 元", null],
])("understands the formatter %s", (formatter, text) => {
  const resolved = resolveJsonAxisLabelFormatter(formatter);
  expect(typeof resolved === "function" ? resolved(25_000) : null).toBe(text);
});

const sales = {
  title: { text: "销售额" },
  legend: {},
  xAxis: { type: "category", data: ["8/27 周三", "2", "3", "4", "5", "6", "7", "8", "9", "10"] },
  yAxis: { name: "万元" },
  series: [{ type: "bar", data: [1, 2] }],
};
const sources = {
  legend: {},
  series: { type: "pie", data: [{ name: " 搜索 ", value: 40 }, { name: "", value: 1 }, 3] },
};

test("lays a chart out for its width and theme", () => {
  expect(layOutChart(sales, 900, darkChart)).toMatchObject({
    color: darkChart.series,
    grid: { left: 64, top: 96, bottom: 52 },
    xAxis: { axisLabel: { interval: 1, color: darkChart.axisLabel } },
    yAxis: { name: "" },
  });
  expect(layOutChart(sales, 500, lightChart)).toMatchObject({
    title: { width: 452 },
    grid: { left: 8, top: 96, bottom: 62 },
  });
});

test("lists the slices of a pie outside it", () => {
  expect(pieLegendEntries(sources)).toEqual([{ name: "搜索", value: "40" }]);
  expect(layOutChart(sources, 900, lightChart)).toMatchObject({
    legend: { show: false },
    series: { radius: ["35%", "56%"], center: ["50%", "54%"], label: { show: false } },
  });
  expect(layOutChart(sources, 1100, lightChart)).toMatchObject({
    series: { radius: ["39%", "61%"] },
  });
});

test("the renderer draws what was laid out", () => {
  const chart = init(null, null, { renderer: "svg", ssr: true, width: 500, height: 300 });
  chart.setOption(layOutChart(sales, 500, lightChart));
  const svg = chart.renderToSVGString();
  for (const word of ["销售额", "8/27", "周三"]) expect(svg).toContain(`>${word}<`);
  chart.dispose();
});

test.each([
  {
    yAxis: {},
    xAxis: { data: ["a"] },
    series: [{ type: "pictorialBar", symbolRepeat: 1e7, data: [1] }],
  },
  { series: [{ type: "gauge", splitNumber: 1e6, data: [{ value: 1 }] }] },
  { calendar: { range: ["0001-01-01", "9999-12-31"] } },
])("draws %j in time, or not at all", (option) => {
  const start = performance.now();
  const chart = init(null, null, { renderer: "svg", ssr: true, width: 500, height: 300 });
  try {
    chart.setOption(layOutChart(parseEchartsOption(JSON.stringify(option)), 500, lightChart));
  } catch {
    // The card says that it cannot be drawn.
  }
  expect(performance.now() - start).toBeLessThan(2000);
});

test("names and sizes what is saved", () => {
  expect(chartFileBaseName({ title: { text: "收入/成本" } })).toBe("收入-成本");
  expect(chartFileBaseName({})).toBe("Zavik Feed 数据图表");
  expect(pngSize('<svg viewBox="0 0 3000 1000">')).toEqual({ width: 4096, height: 1365 });
  expect(pngSize("<svg viewBox='0 0 100 50'>")).toEqual({ width: 200, height: 100 });
  expect(pngSize('<svg viewBox="0 0 -5 50" width="30" height="10">')).toEqual({
    width: 60,
    height: 20,
  });
  expect(pngSize("<svg>")).toEqual({ width: 2400, height: 1600 });
});

import { init } from "echarts";
import { expect, test } from "vitest";
import { darkChart, lightChart } from "./chartColours";
import { layOutChart } from "./chartLayout";
import { compactAxisNumber, resolveJsonAxisLabelFormatter } from "./chartNumbers";
import { chartFileBaseName, parseEchartsOption, type Settings } from "./chartOption";
import { pieLegendEntries } from "./pieLegend";
import { pngSize } from "./saveDiagram";

test("reads the object and leaves out what is written around it", () => {
  const option = { title: { text: 'a } "b' }, series: [] };
  expect(parseEchartsOption(`\uFEFF ${JSON.stringify(option)}\n以上是图表 {`)).toEqual(option);
  expect(() => parseEchartsOption("[1]")).toThrow("chartNoObjectStart");
  expect(() => parseEchartsOption('{"a": }')).toThrow(/JSON/);
});

test("finds out in time that an object has no end", () => {
  const start = process.cpuUsage();
  expect(() => parseEchartsOption(`{"${'\\"'.repeat(100_000)}`)).toThrow(/JSON/);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(500);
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
    baseOption: { tooltip: [{ formatter: expect.any(Function), renderMode: "richText" }] },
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
  [2025, "2025"],
  [25_125, "25,125"],
  [-25_000, "-2.5万"],
  ["周一", "周一"],
  [null, "0"],
])("shows %s as %s where there is little room", (value, text) => {
  expect(compactAxisNumber(value)).toBe(text);
});

test.each([
  ["function (value) { return value / 10000 + '万'; }", "2.5万"],
  ['v => v / 1000 + " k"', "25 k"],
  ["(v) => v / 0 + '万'", undefined],
  ["(v) => act(v) / 1 + ''", undefined],
  ["{value} 元", "{value} 元"],
])("understands the formatter %s", (formatter, text) => {
  const resolved = resolveJsonAxisLabelFormatter(formatter);
  expect(typeof resolved === "function" ? resolved(25_000) : resolved).toBe(text);
});

test("fills in a tooltip without its markup", () => {
  const written = '{"tooltip":{"formatter":"{a} <br/><b>{b}</b> : {c} ({d}%)"}}';
  const { formatter } = parseEchartsOption(written).tooltip as { formatter(point: object): string };
  const point = { seriesName: "来源", name: "R&D", value: 58, percent: 20 };
  expect(formatter(point)).toBe("来源 \nR&D : 58 (20%)");
});

test("says which kind of chart it does not know", () => {
  expect(() => parseEchartsOption('{"series":[{"type":"barr"}]}')).toThrow(
    expect.objectContaining({ reason: "chartUnknownType", subject: "barr" }),
  );
});

/** The words of a drawing, as they are saved, and where each stands. */
function wordsOf(option: Settings, width: number, isPicture = true) {
  const size = { width, height: 300 };
  const chart = init(null, darkChart.theme, { renderer: "svg", ssr: true, ...size });
  chart.setOption(
    layOutChart(parseEchartsOption(JSON.stringify(option)), size, darkChart, isPicture),
  );
  const svg = chart.renderToSVGString();
  chart.dispose();
  const texts = [...svg.matchAll(/<text ([^>]*)>([^<]*)</g)];
  return new Map(
    texts.map(([, attributes = "", text = ""]) => {
      const [, x, y] = /translate\(([-\d.]+) ([-\d.]+)\)/.exec(attributes) ?? [];
      const [, fill = ""] = /fill="([^"]*)"/.exec(attributes) ?? [];
      return [text, { x: Number(x), y: Number(y), fill }];
    }),
  );
}

const categories = { type: "category", data: ["A 家", "B 家", "C 家"] };
const sales = {
  title: { text: "销售额", subtext: "单位见坐标轴" },
  legend: { data: ["线上", "门店"] },
  xAxis: { ...categories, name: "供应商" },
  yAxis: { type: "value", name: "万元" },
  series: [
    { name: "线上", type: "bar", label: { show: true }, data: [12_000, 25_000, 18_000] },
    { name: "门店", type: "bar", data: [1, 2, 3] },
  ],
};
const shares = [
  { name: "搜索", value: 40 },
  { name: "邮件", value: 60 },
];

const charts: [name: string, option: Settings, words: string[]][] = [
  ["sales", sales, ["销售额", "单位见坐标轴", "线上", "万元", "A 家", "供应商", "2.5万", "25000"]],
  [
    "years",
    { xAxis: categories, yAxis: { min: 2016, max: 2024 }, series: { type: "line", data: [2020] } },
    ["2016", "2020", "2024"],
  ],
  [
    "percentages",
    {
      xAxis: categories,
      yAxis: { axisLabel: { formatter: "{value}%" } },
      series: { type: "line", data: [20, 40] },
    },
    ["20%", "40%"],
  ],
  ["a pie", { legend: {}, series: { type: "pie", data: shares } }, ["搜索 40", "邮件 60"]],
];

test.each(charts)("draws %s with all its words, one below the other", (_, option, words) => {
  const drawn = wordsOf(option, 420);
  for (const word of words) expect([...drawn.keys()]).toContain(word);
  const head = ["销售额", "单位见坐标轴", "线上", "万元", "2.5万", "A 家", "供应商"].flatMap(
    (word) => drawn.get(word)?.y ?? [],
  );
  expect(head).toEqual(head.toSorted((one, other) => one - other));
});

const nodes = [{ name: "收入" }, { name: "成本" }];

test.each([
  {
    series: { type: "bar", label: { show: true, position: "top" }, data: [1] },
    xAxis: categories,
    yAxis: {},
  },
  { series: { type: "pie", data: shares } },
  {
    series: { type: "sankey", data: nodes, links: [{ source: "收入", target: "成本", value: 1 }] },
  },
  { series: { type: "tree", data: nodes } },
  { series: { type: "gauge", data: [{ name: "完成率", value: 72 }] } },
  {
    radar: { indicator: [{ name: "沟通" }, { name: "编码" }] },
    series: { type: "radar", data: [] },
  },
])("keeps the words of $series.type charts light in the dark theme", (option) => {
  const words = [...wordsOf(option, 900).values()];
  expect(words.length).toBeGreaterThan(0);
  for (const { fill } of words) expect(fill).toMatch(/^(?:#[c-f]..(?:[c-f].[c-f].)?|rgb\(2)/);
});

test("lists the slices of pies below the chart, told apart where there are several", () => {
  const one = { legend: {}, series: { type: "pie", data: [...shares, { name: "", value: 1 }, 3] } };
  expect(pieLegendEntries(one)).toMatchObject(
    shares.map(({ name }) => ({ name, value: expect.any(String) })),
  );
  expect([...wordsOf(one, 900, false).keys()]).not.toContain("搜索 40");
  const pie = (name: string, x: string) => ({
    name,
    type: "pie",
    center: [x, "50%"],
    data: shares,
  });
  const two = { legend: {}, series: [pie("去年", "25%"), pie("今年", "75%")] };
  expect(pieLegendEntries(two).map(({ name }) => name)).toContain("今年 · 搜索");
  const places = layOutChart(two, { width: 420, height: 300 }, lightChart).series;
  expect(places).toMatchObject([{ center: ["25%", "50%"] }, { center: ["75%", "50%"] }]);
});

test.each([
  {
    yAxis: {},
    xAxis: { data: ["a"] },
    series: [{ type: "pictorialBar", symbolRepeat: 1e7, data: [1] }],
  },
  {
    yAxis: {},
    xAxis: { data: ["a"] },
    series: [{ type: "pictorialBar", symbolRepeat: true, symbolSize: [0.001, 0], data: [1] }],
  },
  { series: [{ type: "gauge", splitNumber: 1e6, data: [{ value: 1 }] }] },
  {
    series: [
      {
        type: "sankey",
        layoutIterations: 1e8,
        nodes: [{ name: "a" }, { name: "b" }],
        links: [{ source: "a", target: "b", value: 1 }],
      },
    ],
  },
  { calendar: { range: ["0001-01-01", "9999-12-31"] } },
])("draws %j in time, or not at all", (option) => {
  const start = process.cpuUsage();
  const size = { width: 500, height: 300 };
  const chart = init(null, null, { renderer: "svg", ssr: true, ...size });
  try {
    chart.setOption(layOutChart(parseEchartsOption(JSON.stringify(option)), size, lightChart));
  } catch {
    // The card says that it cannot be drawn.
  }
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(2000);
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

import { isFunctionText } from "./chartNumbers";

/** An option object of a chart, or a part of one, as JSON gives it. */
export type Settings = Record<string, unknown>;

export const isSettings = (value: unknown): value is Settings =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** Anything that is no object reads as an empty one. */
export const asRecord = (value: unknown): Settings => (isSettings(value) ? value : {});

export const asList = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

export const hasVisibleComponent = (component: unknown) =>
  Boolean(component) && asRecord(component).show !== false;

export class ChartOptionError extends Error {
  constructor(
    readonly reason: "chartNoObjectStart" | "chartNoObject" | "chartUnknownType",
    /** What the reason is about. */
    readonly subject = "",
  ) {
    super(reason);
  }
}

/** Where the first object of a text ends; undefined when it does not. */
function findJsonObjectEnd(text: string) {
  let depth = 0;
  for (const { 0: part, index } of text.matchAll(/"(?:[^"\\]|\\.)*"?|[{}]/gs)) {
    if (part === "{") depth++;
    if (part === "}" && --depth === 0) return index + 1;
  }
}

function parseObject(text: string) {
  const value: unknown = JSON.parse(text);
  if (!isSettings(value)) throw new ChartOptionError("chartNoObject");
  return value;
}

const WEB = /^https?:\/\//i;

/** Pictures stand under the name `image`, or as "image://" and their address. */
const isPicture = (name: string | null, setting: unknown) =>
  typeof setting === "string" && (name === "image" || setting.startsWith("image://"));

const MOST_PARTS = 1000;
const LONGEST_CALENDAR_YEARS = 20;

const COUNTS = ["friction", "layoutIterations", "splitNumber", "symbolRepeat"];

/** So many ticks, symbols, steps or days would keep the renderer busy for minutes. */
function isTooMuchToDraw(name: string, setting: unknown, { symbolSize }: Settings) {
  if (COUNTS.includes(name) && Number(setting) > MOST_PARTS) return true;
  // As many are drawn as there is room for.
  if (name === "symbolRepeat") return [symbolSize].flat().some((size) => parseFloat(`${size}`) < 1);
  if (name !== "range" || !Array.isArray(setting)) return false;
  const [from, to] = setting;
  // Other ranges are those of numbers.
  if (typeof from !== "string" || typeof to !== "string") return false;
  return Math.abs(Number.parseInt(to, 10) - Number.parseInt(from, 10)) > LONGEST_CALENDAR_YEARS;
}

/** What a point of a chart tells, under the letters that templates use. */
interface Point {
  seriesName?: string;
  name?: string;
  value?: unknown;
  percent?: number;
}

/** "{b}: {c}<br/>" as text; the renderer itself would write the markup and escape the names. */
function plainTooltip(template: string) {
  const text = template.replace(/<br\s*\/?>/gi, "\n").replace(/<[^<>]*>/g, "");
  return (shown: Point | Point[]) =>
    text.replace(/\{([abcd])(\d*)\}/g, (_, letter: string, index: string) => {
      const { seriesName, name, value, percent } = [shown].flat()[Number(index)] ?? {};
      return String({ a: seriesName, b: name, c: value, d: percent }[letter] ?? "");
    });
}

/**
 * The option without what acts: links lead to the web alone and open outside the client, no picture is
 * loaded, and nothing is shown as HTML, which tooltips and the toolbox's view of the data would do.
 */
function withoutActions(value: unknown, name = ""): unknown {
  if (Array.isArray(value)) {
    return value.filter((item) => !isPicture(null, item)).map((item) => withoutActions(item, name));
  }
  if (!isSettings(value)) return value;
  const { dataView, link, sublink, ...rest } = value;
  const settings: Settings = Object.fromEntries(
    Object.entries(rest)
      .filter(([key, setting]) => !isPicture(key, setting) && !isTooMuchToDraw(key, setting, value))
      .map(([key, setting]) => [key, withoutActions(setting, key)]),
  );
  if (name !== "axisLabel" && isFunctionText(settings.formatter)) delete settings.formatter;
  for (const tooltip of asList(settings.tooltip)) {
    if (!isSettings(tooltip)) continue;
    tooltip.renderMode = "richText";
    const { formatter } = tooltip;
    if (typeof formatter === "string") tooltip.formatter = plainTooltip(formatter);
  }
  const isWeb = (address: unknown) => typeof address === "string" && WEB.test(address);
  if (isWeb(link)) Object.assign(settings, { link, target: "new" });
  if (isWeb(sublink)) Object.assign(settings, { sublink, subtarget: "new" });
  return settings;
}

/** Maps and drawings of one's own need more than an option. */
const TYPES = `line bar scatter effectScatter pictorialBar boxplot candlestick heatmap lines
  pie funnel gauge radar sunburst tree treemap sankey graph chord parallel themeRiver`.split(/\s+/);

/** The renderer passes over what it does not know, and an empty area would be left. */
function checkTypes({ series }: Settings) {
  for (const { type } of asList(series ?? []).map(asRecord)) {
    if (!TYPES.includes(String(type))) {
      throw new ChartOptionError("chartUnknownType", String(type ?? "?"));
    }
  }
}

function parseFirstObject(text: string) {
  try {
    return parseObject(text);
  } catch (error) {
    const end = findJsonObjectEnd(text);
    if (!end || end === text.length) throw error;
    return parseObject(text.slice(0, end));
  }
}

/** Reads what an agent wrote as a chart. Words after the object are left out. */
export function parseEchartsOption(written: string) {
  const text = written.replace(/^\uFEFF/, "").trim();
  if (!text.startsWith("{")) throw new ChartOptionError("chartNoObjectStart");
  const option = withoutActions(parseFirstObject(text)) as Settings;
  checkTypes(option);
  return option;
}

const LONGEST_NAME = 80;

export function chartFileBaseName(option: Settings) {
  const { text } = asRecord(option.title);
  const title = (typeof text === "string" && text.trim()) || "Zavik Feed 数据图表";
  return title.replace(/[\\/:*?<>|"]+/g, "-").slice(0, LONGEST_NAME);
}

/** To so many decimals, halves upward. */
function rounded(value: number, decimals: number) {
  return Math.round(value * 10 ** decimals) / 10 ** decimals;
}

const asText = (value: unknown) => (value === null || value === undefined ? "" : String(value));

function formatScaledNumber(value: unknown, divisor: number, suffix: string) {
  const number = Number(value);
  return Number.isFinite(number) ? rounded(number / divisor, 2) + suffix : asText(value);
}

/** A number of an axis. One below 10,000 may be a year. */
export function axisNumber(value: unknown) {
  const number = Number(value);
  if (!Number.isFinite(number)) return asText(value);
  return Math.abs(number) < 10_000 ? String(number) : number.toLocaleString("en-US");
}

/** The same where there is little room, as long as it says as much. */
export function compactAxisNumber(value: unknown) {
  const number = Number(value);
  const short = `${number / 10_000}万`;
  const isShort = Math.abs(number) >= 10_000 && short.length < String(number).length;
  return isShort ? short : axisNumber(value);
}

const NAME = "([A-Za-z_$][\\w$]*)";
const SCALED = "\\s*/\\s*(\\d+(?:\\.\\d+)?)\\s*\\+\\s*([\"'])([^\"']*)\\3\\s*;?\\s*";
const SHAPES = [
  `function\\s*\\(\\s*${NAME}\\s*\\)\\s*\\{\\s*return\\s+\\1${SCALED}\\}`,
  `\\(?\\s*${NAME}\\s*\\)?\\s*=>\\s*\\1${SCALED}`,
].map((shape) => new RegExp(`^${shape}$`));

/** Agents write functions into formatters, where JSON has none. They are not run. */
export const isFunctionText = (formatter: unknown) =>
  typeof formatter === "string" &&
  /^(?:function\b|\(?[\w\s,$]*(?:\)\s*)?=>)/.test(formatter.trim());

/** Of the functions, only the two that scale a number are understood; any other counts as none. */
export function resolveJsonAxisLabelFormatter(formatter: unknown) {
  if (typeof formatter !== "string") return undefined;
  for (const shape of SHAPES) {
    const [, , written, , suffix = ""] = shape.exec(formatter.trim()) ?? [];
    const divisor = Number(written);
    if (written && divisor > 0) {
      return (value: unknown) => formatScaledNumber(value, divisor, suffix);
    }
  }
  return isFunctionText(formatter) ? undefined : formatter;
}

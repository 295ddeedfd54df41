/** To so many decimals, halves upward. */
function rounded(value: number, decimals: number) {
  return Math.round(value * 10 ** decimals) / 10 ** decimals;
}

const asText = (value: unknown) => (value === null || value === undefined ? "" : String(value));

function formatScaledNumber(value: unknown, divisor: number, suffix: string) {
  const number = Number(value);
  return Number.isFinite(number) ? rounded(number / divisor, 2) + suffix : asText(value);
}

/** A number of an axis where there is little room. */
export function compactAxisNumber(value: unknown) {
  const number = Number(value);
  if (!Number.isFinite(number)) return asText(value);
  if (Math.abs(number) >= 10_000) return `${rounded(number / 10_000, 1)}万`;
  if (Math.abs(number) >= 1000) return `${rounded(number / 1000, 1)}千`;
  return String(number);
}

const NAME = "([A-Za-z_$][\\w$]*)";
const SCALED = "\\s*/\\s*(\\d+(?:\\.\\d+)?)\\s*\\+\\s*([\"'])([^\"']*)\\3\\s*;?\\s*";
const SHAPES = [
  `function\\s*\\(\\s*${NAME}\\s*\\)\\s*\\{\\s*return\\s+\\1${SCALED}\\}`,
  `\\(?\\s*${NAME}\\s*\\)?\\s*=>\\s*\\1${SCALED}`,
].map((shape) => new RegExp(`^${shape}$`));

/**
 * Agents write functions into formatters, where JSON has none. Only the two that scale a number are
 * understood; nothing is run.
 */
export function resolveJsonAxisLabelFormatter(formatter: unknown) {
  if (typeof formatter !== "string") return formatter;
  for (const shape of SHAPES) {
    const [, , written, , suffix = ""] = shape.exec(formatter.trim()) ?? [];
    const divisor = Number(written);
    if (written && divisor > 0) {
      return (value: unknown) => formatScaledNumber(value, divisor, suffix);
    }
  }
  return formatter;
}

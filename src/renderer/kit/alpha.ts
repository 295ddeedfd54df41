/** A colour, written as "#rgb", "#rrggbb" or "rgba(…)", with another opacity. */
export function alpha(color: string, opacity: number) {
  const share = Math.min(Math.max(opacity, 0), 1);
  const channels = color.startsWith("rgba(")
    ? color.slice("rgba(".length, -1).split(",").slice(0, 3)
    : hexChannels(color.replace("#", ""));
  return `rgba(${[...channels, share].map((part) => String(part).trim()).join(", ")})`;
}

function hexChannels(hex: string) {
  const digits = hex.length === 3 ? hex.replace(/./g, "$&$&") : hex;
  return [0, 2, 4].map((start) => Number.parseInt(digits.slice(start, start + 2), 16));
}

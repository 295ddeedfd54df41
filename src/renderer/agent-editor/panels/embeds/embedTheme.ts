import { flagIfSaid, ifText, recordOrNull } from "@/renderer/client/serviceRecords";

/** How a web embed looks to its visitors. */
export interface EmbedTheme {
  appearance: "light" | "dark";
  accentColor: string;
  density: "comfortable" | "compact";
  fontScale: "sm" | "md" | "lg";
  showBranding: boolean;
}

export const DEFAULT_EMBED_THEME: EmbedTheme = {
  appearance: "light",
  accentColor: "#2563eb",
  density: "comfortable",
  fontScale: "md",
  showBranding: true,
};

const DEFAULT_EMBED_THEME_DARK = { appearance: "dark", accentColor: "#22c55e" } as const;

const HEX = /^#(?:[\da-f]{3}|[\da-f]{6})$/i;

/** "#abc" is short for "#aabbcc". */
export const expandHex3 = (color: string) =>
  color.length === 4 && color.startsWith("#") ? color.replace(/[^#]/g, "$&$&") : color;

/** A colour of six digits, or `fallback` for what is no colour. */
export function sanitizeAccentColor(input: string | null, fallback: string) {
  const color = input?.trim() ?? "";
  return HEX.test(color) ? expandHex3(color) : fallback;
}

function oneOf<Value extends string>(values: readonly Value[], value: unknown) {
  return values.find((known) => known === value);
}

/** Makes a whole theme of what is stored, which may be of an earlier kind. */
export function resolveEmbedTheme(value: unknown): EmbedTheme {
  const stored = recordOrNull(value) ?? {};
  const chosen = oneOf(["light", "dark"], stored.appearance);
  const accent = ifText(stored.accentColor);
  const earlierAccent = ifText(stored.color);
  // There was only the dark look, and its colour was called otherwise.
  const isEarlier = !chosen && accent === null && earlierAccent !== null;
  const isDark = isEarlier || chosen === "dark";
  const base = isDark
    ? { ...DEFAULT_EMBED_THEME, ...DEFAULT_EMBED_THEME_DARK }
    : DEFAULT_EMBED_THEME;
  return {
    appearance: base.appearance,
    accentColor: sanitizeAccentColor(accent ?? earlierAccent, base.accentColor),
    density: oneOf(["comfortable", "compact"], stored.density) ?? base.density,
    fontScale: oneOf(["sm", "md", "lg"], stored.fontScale) ?? base.fontScale,
    showBranding: flagIfSaid(stored.showBranding) ?? base.showBranding,
  };
}

/** Near-black or near-white, whichever can be read on the colour. */
export function readableTextOnAccent(accentColor: string) {
  const color = Number.parseInt(
    sanitizeAccentColor(accentColor, DEFAULT_EMBED_THEME.accentColor).slice(1),
    16,
  );
  const luminance =
    (0.2126 * (color >> 16) + 0.7152 * ((color >> 8) & 0xff) + 0.0722 * (color & 0xff)) / 255;
  return luminance > 0.58 ? "#18181b" : "#fafafa";
}

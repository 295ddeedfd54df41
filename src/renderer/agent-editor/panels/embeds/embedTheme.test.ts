import { expect, test } from "vitest";
import {
  DEFAULT_EMBED_THEME,
  readableTextOnAccent,
  resolveEmbedTheme,
  sanitizeAccentColor,
} from "./embedTheme";

test.each([
  [null, {}],
  [["dark"], {}],
  ["dark", {}],
  [{ appearance: "dark" }, { appearance: "dark", accentColor: "#22c55e" }],
  [{ color: "#f00" }, { appearance: "dark", accentColor: "#ff0000" }],
  [{ color: "#f00", appearance: "light" }, { accentColor: "#ff0000" }],
  [{ color: "#f00", accentColor: "#00f" }, { accentColor: "#0000ff" }],
  [{ accentColor: "blue" }, {}],
  [
    { accentColor: "blue", appearance: "dark" },
    { appearance: "dark", accentColor: "#22c55e" },
  ],
  [{ color: "zz" }, { appearance: "dark", accentColor: "#22c55e" }],
  [{ appearance: "Dark" }, {}],
  [{ accentColor: " #AbCdEf " }, { accentColor: "#AbCdEf" }],
  [{ density: "dense", fontScale: "xl", showBranding: "yes" }, {}],
  [
    { density: "compact", fontScale: "lg", showBranding: false },
    { density: "compact", fontScale: "lg", showBranding: false },
  ],
])("what is stored as %o makes a whole theme", (stored, own) => {
  expect(resolveEmbedTheme(stored)).toEqual({ ...DEFAULT_EMBED_THEME, ...own });
});

test("only three or six digits are a colour", () => {
  expect(sanitizeAccentColor("#AbC", "#000000")).toBe("#AAbbCC");
  expect(sanitizeAccentColor("#12345", "#000000")).toBe("#000000");
  expect(sanitizeAccentColor("#1234567", "#000000")).toBe("#000000");
});

test.each([
  ["#ffffff", "#18181b"],
  ["#949494", "#18181b"],
  ["#939393", "#fafafa"],
  ["#000", "#fafafa"],
  ["#22c55e", "#18181b"],
  ["no colour", "#fafafa"],
])("on %s one reads %s", (accent, text) => {
  expect(readableTextOnAccent(accent)).toBe(text);
});

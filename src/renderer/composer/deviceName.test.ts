import { expect, test } from "vitest";
import { formatCompactDeviceName } from "./deviceName";

test.each([
  ["林悦的MacBook Pro", "林悦"],
  ["林悦 的 Mac Studio", "林悦"],
  ["Ann’s iMac", "Ann"],
  ["Studio macbook  air", "Studio"],
  [" MacBook Pro ", "MacBook Pro"],
  ["ThinkPad-X1-Carbon-9", "ThinkPad-X1-C…"],
  ["", ""],
])("%j is called %j for short", (name, short) => {
  expect(formatCompactDeviceName(name)).toBe(short);
});

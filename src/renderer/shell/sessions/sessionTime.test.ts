import { expect, test } from "vitest";
import { formatDesktopSessionRelativeTime } from "./sessionTime";

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const changed = new Date(2025, 2, 7, 9, 30);

test.each([
  [-5 * MINUTE, "刚刚"],
  [MINUTE - 1, "刚刚"],
  [MINUTE, "1m"],
  [HOUR - 1, "59m"],
  [DAY - MINUTE, "23h"],
  [30 * DAY - 1, "29d"],
  [30 * DAY, "3/7"],
])("%i ms after the last change the label is %s", (elapsed, label) => {
  const now = changed.getTime() + elapsed;
  expect(formatDesktopSessionRelativeTime(changed.toISOString(), now)).toBe(label);
});

import { expect, test } from "vitest";
import {
  formatDateTimeLabel,
  formatDeadlineCountdownShort,
  formatFeedRelativeTime,
  formatLocalTime,
  formatTimelineMobileStatusTime,
  formatTimelineRelativeAgo,
} from "./dates";

const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const NOW = Date.parse("2025-03-05T06:05:09Z");

test("absolute labels show the team's time zone", () => {
  expect(formatDateTimeLabel(NOW, "zh")).toBe("2025年3月5日 14:05:09");
  expect(formatDateTimeLabel(NOW, "en")).toBe("Mar 5, 2025 14:05:09");
  expect(formatTimelineMobileStatusTime("2025-03-04T16:30:00Z", NOW - 5 * DAY)).toBe("3/5 00:30");
});

test.each([
  [0, "刚刚", "just now"],
  [-SECOND, null, null],
  [44 * SECOND, "刚刚", "just now"],
  [45 * SECOND, "1分钟前", "1m ago"],
  [60 * MINUTE - 1, "59分钟前", "59m ago"],
  [24 * HOUR - 1, "23小时前", "23h ago"],
  [24 * HOUR, "1天前", "1d ago"],
  [30 * DAY - 1, "29天前", "29d ago"],
  [30 * DAY, null, null],
])("%i ms ago reads %s", (age, zh, en) => {
  expect(formatTimelineRelativeAgo(NOW - age, NOW)).toBe(zh);
  expect(formatTimelineRelativeAgo(NOW - age, NOW, "en")).toBe(en);
});

test.each([
  [0, "刚过期", "just passed"],
  [SECOND, "即将到期", "due now"],
  [50 * SECOND, "剩 1 分钟", "in 1m"],
  [-59 * MINUTE, "逾期 59 分钟", "59m overdue"],
  [48 * HOUR - 1, "剩 47 小时", "in 47h"],
  [48 * HOUR, "剩 2 天", "in 2d"],
  [-100 * DAY, "逾期 100 天", "100d overdue"],
])("a deadline %i ms away reads %s", (remaining, zh, en) => {
  expect(formatDeadlineCountdownShort(NOW + remaining, NOW)).toBe(zh);
  expect(formatDeadlineCountdownShort(NOW + remaining, NOW, "en")).toBe(en);
});

test("feed times turn into a date after a week", () => {
  const ago = (age: number) =>
    formatFeedRelativeTime(new Date(Date.now() - age).toISOString(), "en");
  expect(ago(-HOUR)).toBe("Just now");
  expect(ago(50 * SECOND)).toBe("Just now");
  expect(ago(7 * DAY - MINUTE)).toBe("6d ago");
  expect(ago(7 * DAY)).toMatch(/^\d+\/\d+$/);
});

test("a missing or broken time breaks nothing", () => {
  for (const broken of [null, undefined, "", "soon", new Date(NaN)]) {
    expect(formatDateTimeLabel(broken)).toBe("—");
    expect(formatDeadlineCountdownShort(broken)).toBe("—");
    expect(formatTimelineMobileStatusTime(broken)).toBe("—");
  }
  expect(formatFeedRelativeTime("soon")).toBe("soon");
  expect(formatLocalTime("soon", "en", {})).toBe("soon");
  expect(formatLocalTime(null, "en", {})).toBe("");
});

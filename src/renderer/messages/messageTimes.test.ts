import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  createMessageTimes,
  formatDesktopAgentMessageTimestamp,
  isDesktopAgentTimeClusterBreak,
} from "./messageTimes";

const local = (time: string) => new Date(time).toISOString();

beforeEach(() => {
  vi.useFakeTimers({ now: new Date("2025-05-03T12:00:00") });
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ["2025-05-03T10:00:00", "2025-05-03T10:04:59", false],
  ["2025-05-03T10:00:00", "2025-05-03T10:05:00", true],
  ["2025-05-02T23:58:00", "2025-05-03T00:01:00", true],
  ["2025-05-03T10:00:00", "2025-05-03T09:00:00", false],
])("between %s and %s the time is told apart: %s", (previous, current, isBreak) => {
  expect(isDesktopAgentTimeClusterBreak(local(previous), local(current))).toBe(isBreak);
});

test("no time or a broken one separates nothing", () => {
  expect(isDesktopAgentTimeClusterBreak(undefined, local("2025-05-03T10:00:00"))).toBe(false);
  expect(isDesktopAgentTimeClusterBreak("soon", local("2025-05-03T10:00:00"))).toBe(false);
});

test.each([
  ["2025-05-03T00:05:00", "00:05"],
  ["2025-01-02T09:05:00", "01/02 09:05"],
  ["2024-12-31T09:05:00", "2024/12/31 09:05"],
])("%s reads %s", (time, shown) => {
  expect(formatDesktopAgentMessageTimestamp(local(time))).toBe(shown);
});

test("a message without a time keeps the one at which it was first drawn", () => {
  const timeOf = createMessageTimes();
  const first = timeOf("m1");
  vi.advanceTimersByTime(60_000);
  expect(timeOf("m1")).toBe(first);
  expect(timeOf("m1", "2025-05-03T01:00:00.000Z")).toBe("2025-05-03T01:00:00.000Z");
});

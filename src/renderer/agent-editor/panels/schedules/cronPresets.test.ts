import { expect, test } from "vitest";
import { describeScheduleCron } from "./cronDescription";
import {
  buildCronFromPreset,
  DEFAULT_CRON_PRESET,
  parseCronPreset,
  toggleDayOfWeek,
} from "./cronPresets";

test.each<[string, string, string?]>([
  ["* * * * *", "每分钟"],
  ["5 * * * *", "每小时的第 05 分钟"],
  ["  0   9 * * *  ", "每天 09:00", "0 9 * * *"],
  ["0 9 31 * *", "每月 31 日 09:00"],
  ["30 18 * * 1-5", "每周一、二、三、四、五 18:30", "30 18 * * 1,2,3,4,5"],
  ["0 9 * * 7", "每周日 09:00", "0 9 * * 0"],
  ["0 9 * * 5-7", "每周日、五、六 09:00", "0 9 * * 0,5,6"],
  ["0 9 * * 0-7", "每周日、一、二、三、四、五、六 09:00", "0 9 * * 0,1,2,3,4,5,6"],
  ["0 9 * * 3,1,3", "每周一、三 09:00", "0 9 * * 1,3"],
])("%s is known as a preset, which makes it again", (expression, description, again) => {
  const preset = parseCronPreset(expression);
  expect(describeScheduleCron(expression)).toBe(description);
  expect(preset && buildCronFromPreset(preset)).toBe(again ?? expression);
});

test.each([
  "",
  "0 0 9 * * *",
  "0 9 * 1 *",
  "* 9 * * *",
  "*/5 * * * *",
  "0 9 1 * 1",
  "0 9 1,2 * *",
  "0 9 * * MON",
  "0 9 * * 1,,3",
  "0 9 * * 1-3-5",
  "0 9 * * 5-1",
  "60 9 * * *",
])("%s is no preset", (expression) => {
  expect(parseCronPreset(expression)).toBeNull();
});

test("what somebody has written by hand is put into words, too", () => {
  expect(describeScheduleCron("*/20 8-18 * * 1-5")).toMatch(/20 分钟.*18:.*星期五/);
  expect(describeScheduleCron("every morning")).toBe("");
});

test("a weekly schedule always keeps a day", () => {
  expect(toggleDayOfWeek([1, 3], 1)).toEqual([3]);
  expect(toggleDayOfWeek([3], 3)).toEqual([3]);
  expect(toggleDayOfWeek([3], 0)).toEqual([3, 0]);
  const none = { ...DEFAULT_CRON_PRESET, frequency: "weekly" as const, daysOfWeek: [] };
  expect(buildCronFromPreset(none)).toBe("0 9 * * 1");
});

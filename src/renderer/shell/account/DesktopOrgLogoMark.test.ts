import { expect, test } from "vitest";
import { orgInitials } from "./DesktopOrgLogoMark";

test.each([
  ["北岸设计", "北"],
  ["Harbor Lab 港湾实验室", "港"],
  [" harbor  lab north ", "HL"],
  ["harbor", "HA"],
  ["🚀 rockets", "🚀R"],
  ["  ", "?"],
])("%o is marked %s", (name, initials) => {
  expect(orgInitials(name)).toBe(initials);
});

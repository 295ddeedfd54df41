import { expect, test } from "vitest";
import { fillPlaceholders } from "./messageTable";

test.each([
  ["every occurrence", "{n} / {n}", { n: 3 }, "3 / 3"],
  ["a missing value leaves the text as written", "Version {version}", {}, "Version {version}"],
  ["a value is no pattern", "{name}", { name: "$& $1" }, "$& $1"],
  ["a value may hold a later placeholder", "{a}", { a: "<{b}>", b: "x" }, "<x>"],
])("placeholders: %s", (_rule, template, values, expected) => {
  expect(fillPlaceholders(template, values)).toBe(expected);
});

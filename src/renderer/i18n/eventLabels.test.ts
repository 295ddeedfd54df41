import { expect, test } from "vitest";
import {
  formatCommitmentStatusLabel,
  formatEventStatusLabel,
  formatEventTypeCategoryLabel,
} from "./eventLabels";
import { getRelationPerspectiveLabel, relationGroupTitle } from "./relations";

test("labels are found in any case; what has none stays as the service wrote it", () => {
  expect(formatEventStatusLabel("en", "published")).toBe("Published");
  expect(formatEventStatusLabel("en", "deleted")).toBe("deleted");
  expect(formatCommitmentStatusLabel("zh", "in_progress")).toBe("进行中");
  expect(formatEventTypeCategoryLabel("en", " Security ")).toBe("Security");
  expect(formatEventTypeCategoryLabel("en", " Other ")).toBe(" Other ");
  expect(formatEventTypeCategoryLabel("en", "constructor")).toBe("constructor");
  expect(formatEventTypeCategoryLabel("en", "  ")).toBeNull();
  expect(relationGroupTitle("en", "BLOCKED_BY")).toBe("Blocked by");
  expect(relationGroupTitle("zh", "custom_link")).toBe("custom_link");
});

test("a relation reads by its direction, else by its short label", () => {
  expect(getRelationPerspectiveLabel("zh", "DEPENDENCY", "asChild")).toBe("阻塞");
  expect(getRelationPerspectiveLabel("zh", "DEPENDENCY", "asParent")).toBe("被阻塞");
  expect(getRelationPerspectiveLabel("en", "GROUPING", "asParent")).toBe("Group");
  expect(getRelationPerspectiveLabel("en", "CUSTOM", "asChild")).toBe("CU");
});

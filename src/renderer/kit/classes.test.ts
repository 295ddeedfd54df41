import { expect, test } from "vitest";
import { cn } from "./classes";

test.each([
  ["text-sm text-muted-foreground", "text-ui", "text-muted-foreground text-ui"],
  ["text-ui", "text-data", "text-ui text-data"],
  ["text-page", "text-greeting", "text-greeting"],
  ["shadow-card", "shadow-none", "shadow-none"],
  ["rounded-sheet", "rounded-lg", "rounded-lg"],
])("%s with %s added", (own, added, merged) => {
  expect(cn(own, added)).toBe(merged);
});

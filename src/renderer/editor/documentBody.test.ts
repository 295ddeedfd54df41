import { expect, test } from "vitest";
import { normalizeDocumentBodyForEditor, stripDocumentBodyLeadHeading } from "./documentBody";

test.each([
  [undefined, ""],
  [" \r\n ", ""],
  ["a\r\nb", "a\nb"],
  ["  1. a\n  2. b\n\n  3. c\n  4. d", "1. a\n2. b\n\n  3. c\n  4. d"],
  ["  1. alone", "  1. alone"],
  ["- item\n  1. a\n  2. b", "- item\n  1. a\n  2. b"],
  [
    "1. a\n\n   why\n\n   ```\n#\n   ```\n   1. b\n   2. c",
    "1. a\n\n   why\n\n   ```\n#\n   ```\n   1. b\n   2. c",
  ],
  ["- a that\ngoes on\n  1. b\n  2. c", "- a that\ngoes on\n  1. b\n  2. c"],
  ["- a\n\nwords\n\n    1. b\n    2. c", "- a\n\nwords\n\n1. b\n2. c"],
  ["  1. a\n  2. b\n\t1. c\n\t2. d", "1. a\n2. b\n\t1. c\n\t2. d"],
  ["```\n  1. a\n  2. b\n```\n  1. c\n  2. d", "```\n  1. a\n  2. b\n```\n1. c\n2. d"],
])("%j goes to an editor as %j", (body, expected) =>
  expect(normalizeDocumentBodyForEditor(body)).toBe(expected),
);

test.each([
  ["\n# 发布 手册：v2\n\n  Text", "🚀 发布手册 (v2)", "\n# 发布 手册：v2\n\n  Text"],
  ["\n# Release: (v2) 🚀\n\n  Text", "release — V2", "Text"],
  ["# Release playbook for 2025\nText", "Release playbook", "Text"],
  ["# The first sixteen are alike here", "The first sixteen are not the rest", ""],
  ["# Plan\nText", "Plan B", "# Plan\nText"],
  ["## Release playbook\nText", "Release playbook", "## Release playbook\nText"],
  ["#Tag", "Tag", "#Tag"],
])("%j below the title %j reads %j", (body, title, expected) =>
  expect(stripDocumentBodyLeadHeading(body, title)).toBe(expected),
);

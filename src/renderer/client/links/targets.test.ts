import { expect, test } from "vitest";
import { typedLinkTarget } from "./targets";

test.each([
  ["example.com", "https://example.com"],
  ["www.example.com:8080/a?b#c", "https://www.example.com:8080/a?b#c"],
  ["http://example.com", "http://example.com"],
  ["mailto:ann@example.com", "mailto:ann@example.com"],
  ["/events/weekly.v2", "/events/weekly.v2"],
  ["./notes.md", "./notes.md"],
  ["#v1.two", "#v1.two"],
])("who types %j as an address means %j", (text, target) => {
  expect(typedLinkTarget(text)).toBe(target);
});

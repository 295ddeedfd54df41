import { expect, test } from "vitest";
import { markdownAddress } from "./markdownAddress";

// As browsers do, which pass over blanks and control characters in a scheme.
test.each([
  "java\tscript:act()",
  "\u0001javascript:act()",
  " data:text/html,x",
  "blob:x",
  "\nfoo:x",
])("refuses %j", (address) => expect(markdownAddress(address, "href")).toBeNull());

test("lets pictures bring their own data", () => {
  const picture = "data:image/png;base64,AA==";
  expect(markdownAddress(picture, "src")).toBe(picture);
  expect(markdownAddress(picture, "href")).toBeNull();
});

test.each([
  ["https://example.com/a.png", true],
  ["/api/images/a/file", true],
  ["file:///home/ann/a.png", true],
  ["\\\\server\\share\\a.png", false],
  ["file://server/a.png", false],
  ["file:////server/share/a.png", false],
])("draws the picture %j: %s", (address, isDrawn) => {
  expect(markdownAddress(address, "src")).toBe(isDrawn ? address : null);
});

test("takes an address with two slashes for one of the web", () => {
  expect(markdownAddress("//example.com/a.html", "href")).toBe("https://example.com/a.html");
  expect(markdownAddress(" \n/\t/example.com/a.png", "src")).toBe("https://example.com/a.png");
});

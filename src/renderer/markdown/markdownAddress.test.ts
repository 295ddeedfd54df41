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

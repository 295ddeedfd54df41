// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { picturesToPaste } from "./pastedPictures";

test.each([
  ["a screenshot", {}, 1],
  ["a picture of a page", { "text/html": '<meta charset="utf-8"><img src="/a.png" alt="A">' }, 1],
  ["a copied file", { "text/plain": "image.png" }, 1],
  ["cells", { "text/plain": "a\tb", "text/html": "<table><tr><td>a<td>b</table>" }, 0],
  [
    "a picture of an office program",
    {
      "text/plain": " ",
      "text/html":
        "<html><head><style>p { margin: 0 }</style></head><body><p><img></p></body></html>",
    },
    1,
  ],
  ["words beside a picture", { "text/plain": "words" }, 0],
] as [string, Record<string, string>, number][])("%s", (_, texts, count) => {
  const files = [new File(["picture"], "image.png", { type: "image/png" })];
  const clipboard = { files, getData: (type: string) => texts[type] ?? "" };
  expect(picturesToPaste(clipboard as unknown as DataTransfer)).toHaveLength(count);
});

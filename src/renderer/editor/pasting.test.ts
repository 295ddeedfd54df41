import { expect, test } from "vitest";
import { readPastedText } from "./pasting";

const id = "BV1xx411c7mD";

test.each([
  ["# Title\ntext", "", "markdown"],
  ["#tag", "", "asCopied"],
  ["3) third", "", "markdown"],
  ["words\n   > quote", "", "markdown"],
  ["|a | b", "", "markdown"],
  ["a - [x] done", "", "markdown"],
  ["words | --- | more", "", "markdown"],
  ["let a = 1;", "<!-- --><pre>let a = 1;</pre>", "markdown"],
  ["let a = 1;", "<pre>let a = 1;</pre><ul><li>x</li></ul>", "asCopied"],
  [`bold ${id}`, `<b>bold</b> ${id}`, "asCopied"],
  [`words ${id} words`, "<span>words</span>", "video"],
  ["# comment", '<pre data-pm-slice="1 1 []"># comment</pre>', "asCopied"],
  ["  ", "", "asCopied"],
])("%j with %j is pasted as %s", (plain, html, kind) =>
  expect(readPastedText(plain, html).kind).toBe(kind),
);

import { expect, test } from "vitest";
import { formatCallToolResult } from "./callResult";

const image = { type: "image", data: "AA==", mimeType: "image/png" };

test.each([
  [
    { content: [{ type: "text", text: " a" }, image, { type: "text", text: "b\n" }] },
    `a\n${JSON.stringify(image)}\nb`,
  ],
  [{ content: [{ type: "text", text: "no" }], isError: true }, "Error: no"],
  [{ isError: true }, "Error: MCP tool call failed"],
  [
    { content: [], structuredContent: { a: 1 } },
    '{\n  "content": [],\n  "structuredContent": {\n    "a": 1\n  }\n}',
  ],
  [{ content: [null, 5, { type: "text" }] }, 'null\n5\n{"type":"text"}'],
  [{ content: "odd" }, '{\n  "content": "odd"\n}'],
])("%j reads %j", (result, text) => {
  expect(formatCallToolResult(result)).toBe(text);
});

test("no more is kept of a result than of a file", () => {
  const text = "x".repeat(524_288);
  const read = (text: string) => formatCallToolResult({ content: [{ type: "text", text }] });
  expect([read(text), read(`${text}y`)]).toEqual([text, `(truncated)\n${text}`]);
});

import type { ElementContent } from "hast";
import { expect, test } from "vitest";
import { type ColouredLines, continueColours } from "./colouredLines";

const textOf = (node: ElementContent): string =>
  node.type === "element" ? node.children.map(textOf).join("") : "value" in node ? node.value : "";

test("colours long code alike, however it arrives", () => {
  const code = Array.from(
    { length: 300 },
    (_, index) => `/* ${index}\n   two */ let a = 1;\n`,
  ).join("");
  const atOnce = continueColours(null, code, "javascript");
  let grown: ColouredLines | null = null;
  for (let length = 0; length < code.length; length += 700) {
    grown = continueColours(grown, code.slice(0, length), "javascript");
  }
  grown = continueColours(grown, code, "javascript");
  expect(grown).toEqual(atOnce);
  expect(grown?.lines.map((line) => line.map(textOf).join("")).join("\n")).toBe(code);
  const comments = grown?.lines.filter((line) => JSON.stringify(line).includes('"comment"'));
  expect(comments).toHaveLength(600);
});

import { codeOfLines } from "@/renderer/kit/fences";
import { withoutStrokes } from "./formulas";

/** The line between the head of a table and its rows. */
const RULE = /^[ \t>]*\|?[ \t]*:?-+:?[ \t]*(?:\|[ \t]*:?-+:?[ \t]*)*\|?[ \t\r]*$/;
const CELL_END = /(?<!\\)(?:\\\\)*\|/g;

/** An item or a heading, which is no row of the table above. */
const NEXT_BLOCK = /^[ \t>]*(?:[-*+]|\d+[.)]|#{1,6})[ \t]/;

/** Code and formulas, which may hold strokes of their own. */
const WHOLE = /(?<!`)(`+)(?!`)(.+?)(?<!`)\1(?!`)|\$[^\s$](?:[^$]*[^\s$])?\$/g;

const countCells = (row: string) =>
  (row
    .replace(/^[ \t>]*\|/, "")
    .replace(/\|[ \t\r]*$/, "")
    .match(CELL_END)?.length ?? 0) + 1;

const keepWhole = (row: string) =>
  row.replace(WHOLE, (part, isCode) =>
    isCode ? part.replace(/(?<!\\)\|/g, "\\|") : withoutStrokes(part),
  );

/** Leaves to the last column what has none of its own. */
function joinRest(row: string, columns: number) {
  let left = columns + Number(/^[ \t>]*\|/.test(row));
  return row.replace(/(?<!\\)\|(?=.*[^\s|])/g, (stroke) => (--left > 0 ? stroke : "\\|"));
}

/**
 * A row with more cells than its table has columns loses the rest. Mostly the strokes belong to code
 * or a formula, which nobody escapes.
 */
export function fitRows(markdown: string) {
  if (!/^[ \t>]*[|:-][ \t|:-]*\|/m.test(markdown)) return markdown;
  const lines = markdown.split("\n");
  const codes = codeOfLines(lines);
  let columns = 0;
  lines.forEach((line, index) => {
    const head = lines[index - 1] ?? "";
    if (codes[index] !== null) columns = 0;
    else if (columns === 0 && line.includes("|") && RULE.test(line) && head.includes("|")) {
      const count = countCells(line);
      if (countCells(head) > count) lines[index - 1] = keepWhole(head);
      columns = countCells(lines[index - 1] ?? "") === count ? count : 0;
    } else if (!line.trim() || NEXT_BLOCK.test(line)) columns = 0;
    else if (columns > 0 && countCells(line) > columns) {
      const row = keepWhole(line);
      lines[index] = countCells(row) > columns ? joinRest(row, columns) : row;
    }
  });
  return lines.join("\n");
}

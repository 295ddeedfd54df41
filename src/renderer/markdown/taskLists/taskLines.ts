import { codeOfLines } from "../fences";

/** A line of a text that is a task: "- [ ] label". */
interface TaskItem {
  lineIndex: number;
  checked: boolean;
  label: string;
}

const TASK_LINE = /^(\s*)([-*+])\s+\[([ xX])\]\s+(.*)$/s;

/** The tasks of a text in their order. Code may hold lines that only look like them. */
export function listMarkdownTaskItems(markdown: string) {
  const lines = markdown.split("\n");
  const codes = codeOfLines(lines);
  return lines.flatMap((line, lineIndex): TaskItem[] => {
    const [, , , mark, label] = (codes[lineIndex] === null && TASK_LINE.exec(line)) || [];
    if (mark === undefined || label === undefined) return [];
    return [{ lineIndex, checked: mark !== " ", label: label.trim() }];
  });
}

/** Ticks a task or takes its tick away; null when the line is none. */
export function toggleMarkdownTaskItemAtLine(markdown: string, lineIndex: number) {
  const lines = markdown.split("\n");
  const [, indent, bullet, mark, label] = TASK_LINE.exec(lines[lineIndex] ?? "") ?? [];
  if (mark === undefined) return null;
  lines[lineIndex] = `${indent}${bullet} [${mark === " " ? "x" : " "}] ${label}`;
  return lines.join("\n");
}

import { codeOfLines } from "@/renderer/kit/fences";

/** A line of a text that is a task: "- [ ] label". */
interface TaskItem {
  lineIndex: number;
  checked: boolean;
  label: string;
}

const TASK_LINE = /^([\s>]*)([-*+]|\d+[.)])\s+\[([ xX])\]\s+(.*)$/s;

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

/**
 * Ticks a task or takes its tick away, in any version of its text: others may have moved it, so it is
 * known by its label and mark, and by its place among its equals. Null for a text without it.
 */
export function taskToggle(markdown: string, task: TaskItem) {
  const isEqual = ({ label, checked }: TaskItem) =>
    label === task.label && checked === task.checked;
  const equals = listMarkdownTaskItems(markdown).filter(isEqual);
  const place = equals.findIndex(({ lineIndex }) => lineIndex === task.lineIndex);

  return (text: string) => {
    const lineIndex = listMarkdownTaskItems(text).filter(isEqual)[place]?.lineIndex;
    if (lineIndex === undefined) return null;
    const lines = text.split("\n");
    const [, indent, bullet, mark, label] = TASK_LINE.exec(lines[lineIndex] ?? "") ?? [];
    lines[lineIndex] = `${indent}${bullet} [${mark === " " ? "x" : " "}] ${label}`;
    return lines.join("\n");
  };
}

const OPENING = /^(?:\s|>|[-*+]\s|\d+[.)]\s)*(`{3,}(?!.*`)|~{3,})/;

/** Whether each of the lines stands in a fence of code or is one of its ends. */
export function linesInCode(lines: string[]) {
  let fence = "";
  return lines.map((line) => {
    if (!fence) {
      fence = OPENING.exec(line)?.[1] ?? "";
      return fence !== "";
    }
    const end = line.replace(/^[\s>]+/, "").trimEnd();
    if (end.startsWith(fence) && end === fence.charAt(0).repeat(end.length)) fence = "";
    return true;
  });
}

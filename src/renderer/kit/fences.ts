const OPENING = /^(?:\s|>|[-*+]\s|\d+[.)]\s)*(?:(`{3,})([^`]*)$|(~{3,})(.*))/s;

/** What each line's code says of itself, such as its language; null for a line outside of code. */
export function codeOfLines(lines: string[]) {
  let fence = "";
  let info: string | null = null;
  return lines.map((line) => {
    if (info === null) {
      const [, ticks, afterTicks, tildes, afterTildes] = OPENING.exec(line) ?? [];
      fence = ticks ?? tildes ?? "";
      if (fence) info = (afterTicks ?? afterTildes ?? "").trim();
      return info;
    }
    const code = info;
    const end = line.replace(/^[\s>]+/, "").trimEnd();
    if (end.startsWith(fence) && end === fence.charAt(0).repeat(end.length)) info = null;
    return code;
  });
}

/** Finds the pattern outside of code, which begins and ends with the same marks. */
export const outsideCode = ({ source, flags }: RegExp) =>
  new RegExp(
    `(?<![\`~])(\`+|~{3,})(?![\`~])[\\s\\S]*?(?<![\`~])\\1(?![\`~])|${source}`,
    flags.includes("i") ? "gi" : "g",
  );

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

/** Where a run of backticks or tildes begins and ends. */
const BEGINNING = /(?:(?<!`)(?=`)|(?<!~)(?=~))/.source;
const END = /(?:(?<=`)(?!`)|(?<=~)(?!~))/.source;
/** Behind a backslash, unless that is escaped itself, a mark begins no code. */
const UNESCAPED = /(?<!(?<!\\)(?:\\\\)*\\)/.source;

/** Among words, code ends with the paragraph at the latest. */
const IN_PARAGRAPH = /(?:(?!\n[ \t>]*\n)[\s\S])*?/.source;
/** On lines of its own it may hold empty ones. */
const BELOW_FENCE = /(?<=(?:^|\n)(?:[ \t>]|(?:[-*+]|\d+[.)])[ \t])*(?:`{3,}|~{3,}))[\s\S]*?/.source;

const CODE = `${BEGINNING}${UNESCAPED}(\`+|~{3,})${END}(?:${IN_PARAGRAPH}|${BELOW_FENCE})${BEGINNING}\\1${END}`;

/** Finds the pattern outside of code, which begins and ends with the same marks. */
export const outsideCode = ({ source, flags }: RegExp) =>
  new RegExp(`${CODE}|${source}`, flags.includes("i") ? "gi" : "g");

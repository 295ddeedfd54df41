// Positions and lengths count UTF-16 units.

const ORDERED_ITEM_RE = /^([ \t]{1,4})\d+[.)]\s+\S/;
const LIST_ITEM_RE = /^\s*(?:[-*+]|\d+[.)])\s+\S/;
const FENCE_RE = /^\s*(?:```|~~~)/;

const indentOf = (line: string | undefined) => ORDERED_ITEM_RE.exec(line ?? "")?.[1];

/** Agents like to indent numbered lists that belong to nothing above them. */
export function unwrapIndentedOrderedLists(text: string) {
  const lines = text.split(/\r\n?|\n/);
  let isInFence = false;
  let isBelowItem = false;
  let end = 0;
  for (let start = 0; start < lines.length; start = end) {
    end = start + 1;
    const line = lines[start] ?? "";
    const indent = isInFence ? undefined : indentOf(line);
    if (indent) {
      while (indentOf(lines[end]) === indent) end++;
      if (end - start > 1 && !isBelowItem) {
        for (let item = start; item < end; item++)
          lines[item] = lines[item]?.slice(indent.length) ?? "";
      }
    } else if (FENCE_RE.test(line)) isInFence = !isInFence;
    if (isInFence || line.trim() === "") continue;
    // What an item holds ends with the first line at the margin that stands below an empty one.
    const goesOn = /^\s/.test(line) || lines[start - 1]?.trim() !== "";
    isBelowItem = LIST_ITEM_RE.test(line) || (isBelowItem && goesOn);
  }
  return lines.join("\n");
}

/** The form in which a stored text goes to an editor and is compared with what it gives back. */
export function normalizeDocumentBodyForEditor(body: string | null | undefined) {
  return body?.trim() ? unwrapIndentedOrderedLists(body) : "";
}

const PICTOGRAPHS = /[\u{1F300}-\u{1FAFF}\u{2600}-\u{27BF}]|[\u{FE00}-\u{FE0F}]/gu;
const PUNCTUATION = /[:,.\-|/\\()[\]"'`~!@#$%^&*+=<>?：，、．·—–（）【】]/g;

function normalizeHeadingForCompare(text: string) {
  return text
    .replace(PICTOGRAPHS, "")
    .replace(PUNCTUATION, " ")
    .replace(/\s+/g, " ")
    .trim()
    .toLowerCase();
}

const ALIKE = 8;
const SAME_BEGINNING = 16;

/** Whether a heading says the same as a title, or one of them says a little more. */
function headingsMatch(heading: string, title: string) {
  const [a, b] = [heading, title].map(normalizeHeadingForCompare) as [string, string];
  if (!a || !b) return false;
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a];
  if (shorter.length < ALIKE) return a === b;
  return longer.includes(shorter) || longer.startsWith(shorter.slice(0, SAME_BEGINNING));
}

/** Views show the title above the text, so a heading that repeats it is left out. */
export function stripDocumentBodyLeadHeading(body: string, title: string) {
  const [, heading, rest = ""] = /^#[^\S\n]+([^\n]+)\n?([\s\S]*)$/.exec(body.trim()) ?? [];
  return heading && headingsMatch(heading, title) ? rest.trimStart() : body;
}

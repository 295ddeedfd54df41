import type { Element, Root } from "hast";
import { toString as wordsOf } from "hast-util-to-string";
import { diffComm } from "node-diff3";

type Describe<Part> = (part: Part) => string;

/**
 * For each part of a text, the index that it had in the last version; undefined for a new one. The first
 * description finds the parts that are alike, the next one those that are left between them.
 */
export function originsOf<Part>(
  parts: readonly Part[],
  last: readonly Part[],
  [describe, ...others]: Describe<Part>[],
  start = 0,
): (number | undefined)[] {
  if (!describe || last.length === 0) return parts.map(() => undefined);
  const [left, lastLeft] = [[...parts], [...last]];
  return diffComm(last.map(describe), parts.map(describe)).flatMap((run) => {
    const place = start + last.length - lastLeft.length;
    const stood = lastLeft.splice(0, (run.common ?? run.buffer1).length);
    const stands = left.splice(0, (run.common ?? run.buffer2).length);
    if (run.common) return stands.map((_, index) => place + index);
    return originsOf(stands, stood, others, place);
  });
}

/** Whatever becomes of a passage, it mostly begins as before. */
export const beginningOfText = (text: string) => text.trim().split("\n", 1)[0]?.slice(0, 10) ?? "";

type Parts = Pick<Root, "children">;

const isElement = (node: Root["children"][number]) => node.type === "element";

/** All that a part shows, wherever it stands. */
const contentOf = (part: Element) =>
  JSON.stringify(part, (name, value) =>
    name === "position" || name === "key" ? undefined : value,
  );

const beginningOf = (part: Element) => part.tagName + beginningOfText(wordsOf(part));

let lastName = 0;

function newName() {
  lastName += 1;
  return `part ${lastName}`;
}

/**
 * Names each part of a text as it was called in the last version. So it stays where it is read, and as
 * it has been opened, while others write above it.
 */
export function nameParts(text: Parts, last?: Parts) {
  const parts = text.children.filter(isElement);
  const lastParts = last?.children.filter(isElement) ?? [];
  const kinds = [contentOf, beginningOf, ({ tagName }: Element) => tagName];
  const origins = originsOf(parts, lastParts, kinds);
  for (const [index, part] of parts.entries()) {
    const before = lastParts[origins[index] ?? -1];
    part.properties.key = before?.properties.key ?? newName();
    nameParts(part, before);
  }
}

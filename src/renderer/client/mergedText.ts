import { dequal } from "dequal";
import { diff3Merge } from "node-diff3";

/** The part of a passage that has changed, and its lines now. */
function changeIn(text: string[], before: string[]) {
  const length = Math.min(before.length, text.length);
  let start = 0;
  while (start < length && before[start] === text[start]) start += 1;
  let same = 0;
  while (same < length - start && before.at(-1 - same) === text.at(-1 - same)) same += 1;
  return { start, end: before.length - same, lines: text.slice(start, text.length - same) };
}

function mergePassage(base: string[], mine: string[], theirs: string[]) {
  if (dequal(mine, theirs)) return mine;
  const changes = [changeIn(theirs, base), changeIn(mine, base)];
  const [upper, lower] = changes.sort((a, b) => a.start - b.start || a.end - b.end);
  // Half of one passage and half of another make none.
  if (!upper || !lower || upper.end > lower.start) return mine;
  return [
    ...base.slice(0, upper.start),
    ...upper.lines,
    ...base.slice(upper.end, lower.start),
    ...lower.lines,
    ...base.slice(lower.end),
  ];
}

/** Keeps what two people have changed in one list. Where it is the same passage, `mine` counts. */
function mergeLines(base: string[], mine: string[], theirs: string[]) {
  return diff3Merge(mine, base, theirs).flatMap(
    ({ ok, conflict }) => ok ?? mergePassage(conflict.o, conflict.a, conflict.b),
  );
}

/** Rows are the same when they hold the same. */
export function mergeRows<Row>(base: Row[], mine: Row[], theirs: Row[]): Row[] {
  const linesOf = (rows: Row[]) => rows.map((row) => JSON.stringify(row));
  return mergeLines(linesOf(base), linesOf(mine), linesOf(theirs)).map((line) => JSON.parse(line));
}

export function mergeTexts(base: string, mine: string, theirs: string) {
  const linesOf = (text: string) => text.split("\n");
  return mergeLines(linesOf(base), linesOf(mine), linesOf(theirs)).join("\n");
}

/** Adds what somebody has just typed in a text to what others have made of it; null where that is gone. */
export function addTyped(mine: string, before: string, theirs: string) {
  const base = [...before];
  const now = [...theirs];
  const typed = changeIn([...mine], base);
  const changed = changeIn(now, base);
  const isBelow = typed.start >= changed.end;
  if (typed.end > typed.start || !(isBelow || typed.start <= changed.start)) return null;
  const place = isBelow ? typed.start + now.length - base.length : typed.start;
  return now.toSpliced(place, 0, ...typed.lines).join("");
}

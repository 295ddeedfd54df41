import { diff3Merge, diffIndices } from "node-diff3";

/** The part of a passage that has changed, and its lines now. */
function changeIn(text: string[], before: string[]) {
  const length = Math.min(before.length, text.length);
  let start = 0;
  while (start < length && before[start] === text[start]) start += 1;
  let same = 0;
  while (same < length - start && before.at(-1 - same) === text.at(-1 - same)) same += 1;
  return { start, end: before.length - same, lines: text.slice(start, text.length - same) };
}

interface Change {
  start: number;
  end: number;
  lines: string[];
}

/** What makes `text` of `before`, from top to bottom; line by line where there are as many as before. */
const changesIn = (text: string[], before: string[]) =>
  diffIndices(before, text).flatMap(({ buffer1: [start, length], buffer2Content: lines }) =>
    lines.length === length
      ? lines.map((line, at) => ({ start: start + at, end: start + at + 1, lines: [line] }))
      : [{ start, end: start + length, lines }],
  );

/** Changes that only touch are made of different lines. */
const isSamePassage = (one: Change, other: Change) =>
  one.start < other.end && other.start < one.end;

function mergePassage(base: string[], mine: string[], theirs: string[]) {
  const own = changesIn(mine, base);
  // Where both have changed the same lines, half of one change and half of the other would make no sense.
  const others = changesIn(theirs, base).filter(
    (change) => !own.some((each) => isSamePassage(change, each)),
  );
  const changes = [...others, ...own].sort((a, b) => a.start - b.start || a.end - b.end);
  let done = 0;
  const merged = changes.flatMap(({ start, end, lines }) => {
    const before = base.slice(done, start);
    done = end;
    return [...before, ...lines];
  });
  return [...merged, ...base.slice(done)];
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

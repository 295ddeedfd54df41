import { dequal } from "dequal";

/** Where the lines of `before` stand in `text`, for as many of them as are still there in order. */
function placesIn(text: string[], before: string[]) {
  const width = text.length + 1;
  /** How many lines both have in common from there on. */
  const common = new Uint32Array(width * (before.length + 1));
  const commonFrom = (line: number, place: number) => common[line * width + place] ?? 0;
  for (let line = before.length - 1; line >= 0; line -= 1) {
    for (let place = text.length - 1; place >= 0; place -= 1) {
      common[line * width + place] =
        before[line] === text[place]
          ? commonFrom(line + 1, place + 1) + 1
          : Math.max(commonFrom(line + 1, place), commonFrom(line, place + 1));
    }
  }
  const places = new Map<number, number>();
  for (let line = 0, place = 0; line < before.length && place < text.length; ) {
    if (before[line] === text[place]) places.set(line++, place++);
    else if (commonFrom(line + 1, place) >= commonFrom(line, place + 1)) line += 1;
    else place += 1;
  }
  return places;
}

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

/** Keeps what two people have changed in one text. Where it is the same passage, `mine` counts. */
export function mergeTexts(before: string, my: string, their: string) {
  const base = before.split("\n");
  const mine = my.split("\n");
  const theirs = their.split("\n");
  const [inMine, inTheirs] = [placesIn(mine, base), placesIn(theirs, base)];
  const merged: string[] = [];
  let [begun, myBegun, theirBegun] = [0, 0, 0];
  // The end counts as a line that all have.
  for (let line = 0; line <= base.length; line += 1) {
    const isEnd = line === base.length;
    const place = isEnd ? mine.length : inMine.get(line);
    const theirPlace = isEnd ? theirs.length : inTheirs.get(line);
    if (place === undefined || theirPlace === undefined) continue;
    merged.push(
      ...mergePassage(
        base.slice(begun, line),
        mine.slice(myBegun, place),
        theirs.slice(theirBegun, theirPlace),
      ),
      ...base.slice(line, line + 1),
    );
    [begun, myBegun, theirBegun] = [line + 1, place + 1, theirPlace + 1];
  }
  return merged.join("\n");
}

/** A passage of a text, and what an agent would have in its place. */
export interface ProposedHunk {
  id: string;
  before: string;
  after: string;
  reason?: string;
  startOffset: number;
}

export interface Proposal {
  /** The text that it was made for. */
  baseBody: string;
  hunks: ProposedHunk[];
}

/** A letter of a text, or a passage that would be changed. */
type Piece = string | ProposedHunk;

export interface ReadProposal extends Proposal {
  pieces: Piece[];
}

/** The ends of a text are the ends of lines, too. */
const withEdges = (text: string) => `\n${text}\n`;

/** The place of the words that is nearest to `offset`; -1 when they stand nowhere. */
function placeOf(words: string, text: string, offset: number) {
  const above = text.lastIndexOf(words, offset);
  const below = text.indexOf(words, offset);
  if (above < 0 || below < 0) return Math.max(above, below);
  return offset - above < below - offset ? above : below;
}

/** Finds the passages in the text that they are proposed for; of those that overlap, the first. */
export function readProposal({ baseBody, hunks }: Proposal): ReadProposal {
  let end = 0;
  const pieces = hunks
    .map((hunk) => ({ hunk, start: placeOf(hunk.before, baseBody, hunk.startOffset) }))
    .sort((a, b) => a.start - b.start || a.hunk.before.length - b.hunk.before.length)
    .flatMap(({ hunk, start }): Piece[] => {
      if (start < end) return [];
      const above = baseBody.slice(end, start);
      end = start + hunk.before.length;
      return [...above, hunk];
    });
  return { baseBody, hunks, pieces: ["\n", ...pieces, ...baseBody.slice(end), "\n"] };
}

/** What may stand there by now, part by part: other passages may have been accepted meanwhile. */
function versionsOf(pieces: Piece[]) {
  const parts: string[][] = [];
  for (const piece of pieces) {
    const [words, other] = parts.at(-1) ?? [];
    if (typeof piece !== "string") parts.push([piece.before, piece.after]);
    else if (words === undefined || other !== undefined) parts.push([piece]);
    else parts[parts.length - 1] = [words + piece];
  }
  return parts;
}

/** Where the parts end when they begin at `start`; nowhere when something else stands there. */
function endsOf(parts: string[][], text: string, start: number) {
  let ends = [start];
  for (const versions of parts) {
    const next = versions.flatMap((words) =>
      ends.filter((end) => text.startsWith(words, end)).map((end) => end + words.length),
    );
    ends = [...new Set(next)];
  }
  return ends;
}

/** Finds where words stand in place of a passage, with `reach` letters on either side. */
function findInPlaceOf(hunk: ProposedHunk, pieces: Piece[], reach: number) {
  const number = pieces.indexOf(hunk);
  let start = Math.max(0, number - reach);
  while (typeof pieces[start] !== "string") start -= 1;
  const above = versionsOf(pieces.slice(start, number));
  const below = versionsOf(pieces.slice(number + 1, number + 1 + reach));
  const first = above[0]?.[0] ?? "\n";

  return (words: string, text: string) => {
    const places = new Set<number>();
    for (let at = text.indexOf(first); at >= 0; at = text.indexOf(first, at + 1)) {
      for (const place of endsOf(above, text, at)) {
        if (endsOf([[words], ...below], text, place).length > 0) places.add(place);
      }
    }
    return [...places];
  };
}

/** Whoever has changed a text this near to a passage may have changed what it says. */
const NEAREST = 2;
/** Where lines are all alike over more than that, none of them is known. */
const FARTHEST = 4096;

/**
 * The text as it is by now with the proposed passage in it, and nothing else changed; null when it
 * does not stand there any more as the agent has read it.
 */
export function acceptHunk(body: string, { baseBody, pieces }: ReadProposal, hunk: ProposedHunk) {
  if (!pieces.includes(hunk)) return null;
  const { before, after } = hunk;
  const [base, text] = [withEdges(baseBody), withEdges(body)];
  for (let reach = NEAREST; reach <= FARTHEST; reach *= 2) {
    const find = findInPlaceOf(hunk, pieces, reach);
    const isAccepted = (text: string) => after !== "" && find(after, text).length > 0;
    // Where the same words stand elsewhere, too, it takes more of them to know the place.
    if (find(before, base).length > 1 || isAccepted(base)) continue;
    const [place, another] = find(before, text);
    if (place === undefined || isAccepted(text)) return null;
    if (another !== undefined) continue;
    return text.slice(1, place) + after + text.slice(place + before.length, -1);
  }
  return null;
}

/** Accepts those of the passages that are still there, and answers which they are. */
export function acceptHunks(body: string, proposal: ReadProposal, ids: string[]) {
  const accepted: string[] = [];
  const revisedBody = proposal.hunks.reduce((before, hunk) => {
    const revised = ids.includes(hunk.id) ? acceptHunk(before, proposal, hunk) : null;
    if (revised !== null) accepted.push(hunk.id);
    return revised ?? before;
  }, body);
  return { body: revisedBody, accepted };
}

import { diffComm } from "node-diff3";
import { createPassingStore } from "./session/ownedStore";

/** A passage of a document, and what an agent would have in its place. */
interface ProposedHunk {
  id: string;
  before: string;
  after: string;
  reason?: string;
  /** Says about where it stands; its words and those around them tell the place. */
  startOffset: number;
}

interface ProposedRevision {
  documentId: string;
  /** The text that it was made for. */
  baseBody: string;
  proposedBody: string;
  hunks: ProposedHunk[];
}

/** The place of the words that is nearest to `offset`; -1 when they stand nowhere. */
function placeOf(words: string, text: string, offset: number) {
  const above = text.lastIndexOf(words, offset);
  const below = text.indexOf(words, offset);
  if (above < 0 || below < 0) return Math.max(above, below);
  return offset - above < below - offset ? above : below;
}

/** A text with a passage in it, and the text as it is by now. */
interface Versions {
  base: string;
  from: number;
  to: number;
  now: string;
}

/**
 * Where the words stand by now with most around them that also stands around the passage, and how much
 * that is. The place is -1 when it is not even a letter.
 */
function placeLike({ base, from, to, now }: Versions, words: string) {
  let [place, most] = [-1, 0];
  for (let start = 0; start <= now.length; start += 1) {
    if (!now.startsWith(words, start)) continue;
    const end = start + words.length;
    let [above, below] = [0, 0];
    while (above <= from && base[from - above - 1] === now[start - above - 1]) above += 1;
    while (to + below <= base.length && base[to + below] === now[end + below]) below += 1;
    if (above + below > most) [place, most] = [start, above + below];
  }
  return { place, most };
}

function placeInBase({ baseBody, proposedBody }: ProposedRevision, hunk: ProposedHunk) {
  const { before, after, startOffset } = hunk;
  if (before) return placeOf(before, baseBody, startOffset);
  // An added passage has no words in the text that it was made for.
  const from = placeOf(after, proposedBody, startOffset);
  const to = from + after.length;
  return from < 0 ? -1 : placeLike({ base: proposedBody, from, to, now: baseBody }, "").place;
}

/** With the empty lines below each, which are alike everywhere. */
const linesOf = (text: string) => text.split(/(?<=\n)(?!\n)/);

/** Cuts both versions down to the lines of the passage and those right beside it. */
function linesAround({ base, from, to, now }: Versions) {
  const runs = diffComm(linesOf(base), linesOf(now)).flatMap(({ common, buffer1, buffer2 }) =>
    common ? common.map((line) => [line, line]) : [[buffer1.join(""), buffer2.join("")]],
  );
  const isApart = (one: number, other: number) => base.slice(one, other).trim() !== "";
  let [begin, end, start] = [0, 0, 0];
  let lines = "";
  for (const [last = "", next = ""] of runs) {
    if (isApart(to, end)) break;
    end += last.length;
    if (isApart(end, from)) [begin, start] = [end, start + next.length];
    else lines += next;
  }
  const around = { base: base.slice(begin, end), from: from - begin, to: to - begin, now: lines };
  return { around, start };
}

/**
 * The text as it is by now with the proposed passage in it, and nothing else changed; null when the
 * passage is not there any more as the agent has read it.
 */
export function acceptHunk(body: string, revision: ProposedRevision, hunk: ProposedHunk) {
  const { before, after } = hunk;
  const from = placeInBase(revision, hunk);
  if (from < 0) return null;
  const passage = { base: revision.baseBody, from, to: from + before.length, now: body };
  const { around, start } = linesAround(passage);
  const { place, most } = placeLike(around, before);
  // It may have been accepted already, and the same words stand nearby.
  if (place < 0 || placeLike(around, after).most > most) return null;
  const end = start + place + before.length;
  return body.slice(0, start + place) + after + body.slice(end);
}

/** What is left of a revision once one of its passages stands in the text. */
function withoutAccepted(revision: ProposedRevision, accepted: ProposedHunk): ProposedRevision {
  const { baseBody, hunks } = revision;
  const growth = accepted.after.length - accepted.before.length;
  const moved = ({ startOffset }: ProposedHunk) =>
    startOffset > accepted.startOffset ? startOffset + growth : startOffset;
  return {
    ...revision,
    baseBody: acceptHunk(baseBody, revision, accepted) ?? baseBody,
    hunks: hunks
      .filter((hunk) => hunk !== accepted)
      .map((hunk) => ({ ...hunk, startOffset: moved(hunk) })),
  };
}

/** Puts those passages into a text that are still there, and answers what is left of the revision. */
export function acceptHunks(body: string, revision: ProposedRevision, chosen: { id: string }[]) {
  return chosen.reduce(
    (before, { id }) => {
      const hunk = before.left.hunks.find((hunk) => hunk.id === id);
      const revised = hunk ? acceptHunk(before.body, before.left, hunk) : null;
      if (!hunk || revised === null) return before;
      return { body: revised, left: withoutAccepted(before.left, hunk) };
    },
    { body, left: revision },
  );
}

/** What the user still has to decide of the revisions that they have opened, by their documents. */
const revisions = createPassingStore<Record<string, ProposedRevision>>(() => ({}));

/** Has the revision shown in its document, in place of the last one. */
export const openRevision = (revision: ProposedRevision) =>
  revisions.set((all) => ({ ...all, [revision.documentId]: revision }));

export const useOpenedRevision = (documentId: string) =>
  revisions.use((all) => all[documentId] ?? null);

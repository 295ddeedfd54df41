import { codeOfLines } from "@/renderer/kit/fences";
import {
  type AgentMessageSegment,
  type CardSegment,
  cardOfFence,
  fenceNames,
  structuredPayloadToSegment,
} from "./cardTypes";
import { CURSOR_STEP, cursorTimeline, finalizeCursorCloudSegments } from "./cursorCloud";
import type { StructuredCardPart } from "./structuredCards";

// The closing backticks begin a line or follow the payload; others are code in one of its texts. They
// stay unread, so that they can open the next fence.
const FENCE = new RegExp(`\`\`\`(${fenceNames})([\\s\\S]*?)(?=\`\`\`)(?<=[\\n}\\]]\\s*)`, "gi");

/** What stands before a fence in its line when that line is a quote, or has the fence as its code. */
const QUOTING = /^\s*>|``\s*$/;

/**
 * Cuts the cards out of a text. A fence that holds no card stays in it as code, and so does one in
 * a quote or in other code: what an agent only quotes must not act for the user.
 */
function parseAgentMessageSegments(text: string) {
  const segments: AgentMessageSegment[] = [];
  let end = 0;

  function addMarkdown(written: string) {
    const content = written.trim();
    if (content) segments.push({ kind: "markdown", content });
  }

  for (const { 0: opened, 1: name = "", 2: body = "", index } of text.matchAll(FENCE)) {
    const before = text.slice(end, index);
    const lines = before.split("\n");
    const isQuoted = codeOfLines(lines).at(-1) !== null || QUOTING.test(lines.at(-1) ?? "");
    const card = isQuoted ? undefined : cardOfFence(name, body);
    if (!card) continue;
    addMarkdown(before);
    segments.push(card);
    end = index + opened.length + "```".length;
  }
  addMarkdown(text.slice(end));
  return segments;
}

function cardsByKey(parts: StructuredCardPart[]) {
  const timeline = cursorTimeline(parts);
  const cards = new Map<string, CardSegment>();
  for (const { data } of parts) {
    const isStep = data.cardType === CURSOR_STEP;
    const card = isStep ? timeline : structuredPayloadToSegment(data);
    // A key that comes again keeps its place and gets the newer card.
    if (card) cards.set(isStep ? CURSOR_STEP : data.uniqueKey, card);
  }
  return cards;
}

/**
 * The segments of each text of an answer, with the cards that came beside them. A card with a key
 * stands once: in the place of its fence, else after the last text.
 */
export function mergeAgentMessageSegments(texts: string[], parts: StructuredCardPart[]) {
  const cards = cardsByKey(parts);
  const placed = new Set<string>();

  function place(segment: AgentMessageSegment) {
    if (segment.kind === "markdown" || !segment.uniqueKey) return [segment];
    if (placed.has(segment.uniqueKey)) return [];
    placed.add(segment.uniqueKey);
    return [cards.get(segment.uniqueKey) ?? segment];
  }

  const merged = texts.map((text) => parseAgentMessageSegments(text).flatMap(place));
  const rest = [...cards].filter(([key]) => !placed.has(key)).map(([, card]) => card);
  const last = merged.pop() ?? [];
  return [...merged, finalizeCursorCloudSegments([...last, ...rest])];
}

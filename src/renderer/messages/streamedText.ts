import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { isMotionReduced } from "@/renderer/kit/motion";

const STREAMING_MARKDOWN_RENDER_INTERVAL_MS = 300;

/** A text that changes many times a second, as it is to be drawn: the latest, but not each time. */
export function useStreamingMarkdownSnapshot(content: string, isStreaming: boolean) {
  const [snapshot, setSnapshot] = useState(content);
  const drawnAt = useRef(0);
  useEffect(() => {
    const sinceDrawn = performance.now() - drawnAt.current;
    const wait = isStreaming ? STREAMING_MARKDOWN_RENDER_INTERVAL_MS - sinceDrawn : 0;
    const drawing = setTimeout(() => {
      drawnAt.current = performance.now();
      setSnapshot(content);
    }, wait);
    return () => clearTimeout(drawing);
  }, [content, isStreaming]);
  return snapshot;
}

/** In how many steps a drawing comes into sight. */
const STEPS = 6;
const STEP_MS = STREAMING_MARKDOWN_RENDER_INTERVAL_MS / STEPS;
/** So much of the space between two lines belongs to each. */
const SPACE_PX = 2;

/** The letter that comes so many after the start of the text that has been reached. */
function letterAfter(texts: TreeWalker, count: number) {
  let ahead = count;
  for (let text = texts.currentNode as Text | null; text; text = texts.nextNode() as Text | null) {
    const start = Math.max(0, ahead);
    // Blanks may take no room.
    const blanks = text.data.slice(start).search(/\S/);
    if (blanks >= 0) {
      const letter = new Range();
      letter.setStart(text, start + blanks);
      letter.setEnd(text, start + blanks + 1);
      return letter;
    }
    ahead -= text.length;
  }
  return undefined;
}

/** A cover would cut their frames open, or they have letters that stand in no line. */
const WHOLE = "[data-markdown-block], [data-agent-markdown-block], sup, .katex, svg";

/**
 * How the covers over the end of a text lie when it can be read up to a letter. What a drawing adds
 * to code, tables, diagrams, formulas and notes comes as a whole.
 */
function coversFrom(letter: Range, { left, top, width, height }: DOMRect) {
  if (letter.startContainer.parentElement?.closest(WHOLE)) return [];
  const place = letter.getBoundingClientRect();
  if (place.height === 0) return [];
  const x = place.left - left;
  const y = place.top - SPACE_PX - top;
  const end = place.bottom + SPACE_PX - top;
  const line = `translate(${x}px, ${y}px) scale(${1 - x / width}, ${(end - y) / height})`;
  return [{ line, below: `translateY(${end}px) scaleY(${1 - end / height})` }];
}

const uncovered = { line: "scale(0)", below: "scale(0)" };

/** Lets a text type itself out from a letter on; answers the function that shows the rest at once. */
function typeOut(text: Element, letters: TreeWalker, first: Range) {
  const added = new Range();
  added.selectNodeContents(text);
  added.setStart(first.startContainer, first.startOffset);
  const step = Math.ceil(added.toString().length / STEPS);

  const frame = text.getBoundingClientRect();
  const places: (typeof uncovered)[] = [];
  for (let letter = letterAfter(letters, first.startOffset + step); letter; ) {
    places.push(...coversFrom(letter, frame));
    letter = letterAfter(letters, letter.startOffset + step);
  }
  if (places.length === 0) return;

  const lift = (cover: keyof typeof uncovered, pseudoElement: string) =>
    text.animate(
      [...places, uncovered].map((place) => ({ transform: place[cover], easing: "step-end" })),
      { duration: places.length * STEP_MS, pseudoElement },
    );
  const covers = [lift("line", "::before"), lift("below", "::after")];
  return () => {
    for (const cover of covers) cover.cancel();
  };
}

/**
 * Lets what a drawing adds to a text type itself out until the next one. The text is there as a whole
 * from the start, for whoever selects or reads it: only the covers over its end move.
 */
export function useSmoothStream(drawn: string, isStreaming: boolean) {
  const text = useRef<HTMLDivElement>(null);
  const end = useRef<{ block: Element; length: number }>(undefined);
  useLayoutEffect(() => {
    const root = text.current as Element;
    const known = end.current;
    const block = drawn && root.lastElementChild?.lastElementChild;
    end.current = block ? { block, length: block.textContent.length } : undefined;
    if (!isStreaming || !known?.block.isConnected || isMotionReduced()) return;
    // The browser need not lay out what nobody looks at.
    if (document.hidden || !root.checkVisibility({ contentVisibilityAuto: true })) return;

    const letters = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    letters.currentNode = known.block;
    const first = letters.nextNode() && letterAfter(letters, known.length);
    if (first) return typeOut(root, letters, first);
  }, [drawn, isStreaming]);
  return text;
}

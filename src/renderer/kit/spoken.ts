import { useEffect, useRef } from "react";

declare global {
  interface Document {
    ariaNotify?(text: string, options: { priority: "normal" | "high" }): void;
  }
}

/** What can be read in a part of the page, line by line. */
// biome-ignore lint/performance/useDomNodeTextContent: the words of two paragraphs would run together
export const readableText = (part: HTMLElement) => part.innerText;

/** Long enough for the focus to move first, whose own words would cut off what is said before. */
const MOMENT_MS = 100;

/** What is said in one go: with some screen readers, the second of two texts cuts off the first. */
interface Speech {
  texts: Set<string>;
  isUrgent: boolean;
}

let next: Speech | undefined;

let region: HTMLElement | undefined;

/** Speaks where `ariaNotify` is missing. It has to be there before its words are. */
function renewRegion() {
  region?.remove();
  region = document.createElement("p");
  region.className = "sr-only";
  region.setAttribute("aria-live", "assertive");
  document.body.append(region);
}

function sayNext({ texts, isUrgent }: Speech) {
  next = undefined;
  if (texts.size === 0) return;
  const words = [...texts].join("\n");
  const priority = isUrgent ? "high" : "normal";
  if (document.ariaNotify) document.ariaNotify(words, { priority });
  else if (region) region.textContent = words;
}

/**
 * Tells those who listen what others see happen. What several places say at once, such as two panes
 * with one chat, is told once. What is urgent interrupts other speech, and a title comes before what
 * stands below it. Answers how to take back what has gone before anybody could see it.
 */
export function say(text: string, { isUrgent = false, isTitle = false } = {}) {
  if (!next) {
    next = { texts: new Set(), isUrgent };
    if (!document.ariaNotify) renewRegion();
    setTimeout(sayNext, MOMENT_MS, next);
  }
  const speech = next;
  speech.texts = new Set(isTitle ? [text, ...speech.texts] : [...speech.texts, text]);
  speech.isUrgent ||= isUrgent;
  return () => void speech.texts.delete(text);
}

/**
 * Has the words of a part said when they come, and again when they have changed. A `status` needs it
 * that comes with its words: some screen readers tell those, and others don't. With
 * `aria-live="off"`, none tells them twice.
 */
export function useSpoken<Part extends HTMLElement>() {
  const part = useRef<Part>(null);
  const said = useRef("");
  useEffect(() => {
    const words = part.current ? readableText(part.current).trim() : "";
    if (words && words !== said.current) say(words);
    said.current = words;
  });
  return part;
}

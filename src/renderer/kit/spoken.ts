declare global {
  interface Document {
    /** Chromium has it, the tests' page has not. */
    ariaNotify?(text: string, options: { priority: "normal" | "high" }): void;
  }
}

/** What can be read in a part of the page, line by line. */
// biome-ignore lint/performance/useDomNodeTextContent: the words of two paragraphs would run together
export const readableText = (part: HTMLElement) => part.innerText;

/** Tells those who listen what others see happen. What is urgent interrupts other speech. */
export const say = (text: string, { isUrgent = false } = {}) =>
  document.ariaNotify?.(text, { priority: isUrgent ? "high" : "normal" });

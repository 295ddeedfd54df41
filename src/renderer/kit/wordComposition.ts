import { type RefObject, useEffect } from "react";

/** The field in which an input method composes a word. */
let composedIn: HTMLElement | null = null;
let waiting: (() => void)[] = [];

export const composesWord = () => composedIn !== null;

/** Changes a text from outside, but for a word's sake only after it: the change would tear it. */
export function afterWord(change: () => void) {
  if (composesWord()) waiting.push(change);
  else change();
}

/** Has what changes the text of a field from outside wait for the words that are composed there. */
export function useWordComposition(field: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const element = field.current;
    function begin() {
      composedIn = element;
    }
    function end() {
      if (composedIn !== element) return;
      composedIn = null;
      const changes = waiting;
      waiting = [];
      for (const change of changes) change();
    }
    element?.addEventListener("compositionstart", begin);
    element?.addEventListener("compositionend", end);
    return () => {
      element?.removeEventListener("compositionstart", begin);
      element?.removeEventListener("compositionend", end);
      // A field that goes in the middle of a word tells of no end.
      end();
    };
  }, [field]);
}

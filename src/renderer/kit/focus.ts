import { useEffect, useLayoutEffect, useRef } from "react";

/**
 * For what appears where the user has asked for it: it takes the focus, and gives it back to where
 * it came from when it goes, unless the user has moved on.
 */
export function useBorrowedFocus<Part extends HTMLElement>() {
  const part = useRef<Part>(null);
  useEffect(() => {
    const lender = document.activeElement;
    part.current?.focus();
    return () => {
      // The focus of an element that is gone falls back to the body.
      if (document.activeElement === document.body && lender instanceof HTMLElement) lender.focus();
    };
  }, []);
  return part;
}

const CONTROLS = "a[href], button, input, select, textarea, [tabindex], [contenteditable]";

/** Looks no further than the first control that takes the focus: one that is disabled or hidden does not. */
function focusNext(place: Node) {
  for (const control of document.querySelectorAll<HTMLElement>(CONTROLS)) {
    const follows = place.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING;
    if (!follows || control.tabIndex < 0) continue;
    control.focus();
    if (document.activeElement === control) return;
  }
}

/**
 * For what goes from the screen as soon as one of its buttons has done its work: the focus goes on
 * to what comes next there.
 */
export function useFocusSuccession<Part extends HTMLElement>() {
  const part = useRef<Part>(null);
  useLayoutEffect(() => {
    const own = part.current;
    return () => {
      if (!own?.contains(document.activeElement)) return;
      const place = document.createComment("");
      own.before(place);
      // By then, what takes its place is there.
      queueMicrotask(() => {
        if (place.isConnected && !own.isConnected) focusNext(place);
        place.remove();
      });
    };
  }, []);
  return part;
}

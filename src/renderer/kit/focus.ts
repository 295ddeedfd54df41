import { useEffect, useRef } from "react";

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

import { type RefObject, useEffect } from "react";
import { isComposing } from "@/renderer/kit/keys";

const WAYS: Partial<Record<string, number>> = { PageUp: -1, PageDown: 1 };
/** The last lines of a page stay in sight, as in browsers. */
const PAGE = 0.875;

const scrolls = (place: Element) =>
  place.scrollHeight > place.clientHeight && /auto|scroll/.test(getComputedStyle(place).overflowY);

/**
 * Lets the page keys turn what is read when the focus is where nothing scrolls: in the sidebar, or
 * where the next question is written.
 */
export function usePageKeys(frame: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const shell = frame.current;
    function turnPage(event: KeyboardEvent) {
      const way = WAYS[event.key];
      if (!way || isComposing(event)) return;
      if (event.shiftKey || event.ctrlKey || event.metaKey || event.altKey) return;
      for (let place = event.target as Element | null; place; place = place.parentElement) {
        if (scrolls(place)) return;
      }
      const chat = shell?.querySelector("[data-focused=true] section");
      const page = chat ?? shell?.querySelector("main");
      if (!page || !scrolls(page)) return;
      page.scrollBy(0, way * Math.round(PAGE * page.clientHeight));
      event.preventDefault();
    }
    shell?.addEventListener("keydown", turnPage);
    return () => shell?.removeEventListener("keydown", turnPage);
  }, [frame]);
}

import { type RefObject, useLayoutEffect } from "react";
import { NavigationType, useLocation, useNavigationType } from "react-router";

/** How far each entry of the history was scrolled. */
const places = new Map<string, number>();

const ACTS = ["wheel", "pointerdown", "keydown"];

/**
 * Leads the way back to where the user was on a screen. What is to be seen there may arrive later;
 * whoever acts meanwhile is left alone.
 */
export function useScrollPlaces(view: RefObject<HTMLElement | null>) {
  const { key } = useLocation();
  const isReturn = useNavigationType() === NavigationType.Pop;

  useLayoutEffect(() => {
    const screen = view.current;
    if (!screen) return;
    const place = isReturn ? (places.get(key) ?? 0) : 0;
    const left = new AbortController();
    const { signal } = left;
    const arrivals = new MutationObserver(goBack);
    const stop = () => arrivals.disconnect();

    function goBack() {
      if (!screen) return;
      screen.scrollTop = place;
      if (screen.scrollTop > place - 1) stop();
    }

    if (place > 0) {
      arrivals.observe(screen, { childList: true, subtree: true });
      for (const act of ACTS) window.addEventListener(act, stop, { capture: true, signal });
    }
    // Also to the top: the screen before may have been scrolled, and this one may be there at once.
    goBack();
    screen.addEventListener("scroll", () => places.set(key, screen.scrollTop), { signal });
    return () => {
      stop();
      left.abort();
    };
  }, [key, isReturn, view]);
}

import { type RefObject, useLayoutEffect } from "react";
import { NavigationType, useLocation, useNavigationType } from "react-router";
import { endWithNextAct } from "@/renderer/kit/nextAct";
import { leadFocus } from "./openedScreen";

interface Place {
  scrolled: number;
  /** The named part of the screen that was pressed there, and how far down it stood. */
  pressed?: { name: string; top: number; isByKey: boolean };
}

/** Where each entry of the history was left. */
const places = new Map<string, Place>();

const topOf = (part: Element) => part.getBoundingClientRect().top;

/** Answers whether all is there that it leads to. */
function scrollTo(screen: HTMLElement, { scrolled, pressed }: Place) {
  screen.scrollTop = scrolled;
  const isReached = screen.scrollTop > scrolled - 1;
  const part = pressed && screen.querySelector(`[data-place="${CSS.escape(pressed.name)}"]`);
  if (part) {
    // What stands above it may be open no more, or be new.
    screen.scrollTop += topOf(part) - pressed.top;
    // For a mouse's user, the space bar scrolls on.
    const control = pressed.isByKey && part.querySelector<HTMLElement>("a, button");
    if (control) leadFocus(screen, control);
  }
  return Boolean(part) || (isReached && !pressed?.isByKey);
}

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
    const place = (isReturn && places.get(key)) || { scrolled: 0 };
    const left = new AbortController();
    const { signal } = left;
    const arrivals = new MutationObserver(goBack);
    const stop = () => arrivals.disconnect();

    function goBack() {
      if (screen && scrollTo(screen, place)) stop();
    }

    if (place.scrolled > 0 || place.pressed) {
      arrivals.observe(screen, { childList: true, subtree: true });
      endWithNextAct(stop, signal);
    }
    // Also to the top: the screen before may have been scrolled, and this one may be there at once.
    goBack();

    const remember = (pressed?: Place["pressed"]) =>
      places.set(key, { scrolled: screen.scrollTop, pressed });
    screen.addEventListener("scroll", () => remember(), { signal });
    screen.addEventListener(
      "click",
      ({ target, detail }) => {
        const part = (target as Element).closest<HTMLElement>("[data-place]");
        const name = part?.dataset.place;
        if (part && name) remember({ name, top: topOf(part), isByKey: detail === 0 });
      },
      { capture: true, signal },
    );
    return () => {
      stop();
      left.abort();
    };
  }, [key, isReturn, view]);
}

import { type RefObject, useEffect } from "react";
import { useLocation } from "react-router";
import { useMember } from "@/renderer/client/session/memberScope";
import { say } from "@/renderer/kit/spoken";
import { isAgentRoute } from "./navigation";

/** Moves the focus, but for whoever has a better place on the screen or already writes elsewhere. */
export function leadFocus(screen: HTMLElement, target: HTMLElement) {
  const { activeElement } = document;
  const isOnScreen = activeElement !== screen && screen.contains(activeElement);
  if (isOnScreen || activeElement?.matches("input, textarea")) return;
  target.focus({ preventScroll: true });
}

/**
 * Leads whoever opens a screen to its beginning, so that the next key reads on there, and says its
 * title as soon as that has come. A chat does both by itself: the focus goes to where it is written,
 * in a group with its title.
 */
export function useOpenedScreen(view: RefObject<HTMLElement | null>) {
  const { pathname } = useLocation();
  const isGuest = useMember() === null;
  const name = isAgentRoute(pathname) ? (isGuest ? "sign-in" : "chat") : pathname;

  useEffect(() => {
    const screen = view.current;
    if (!screen || name === "chat") return;
    leadFocus(screen, screen);

    const arrivals = new MutationObserver(sayTitle);
    let takeBack: (() => void) | undefined;
    function sayTitle() {
      const title = screen?.querySelector("h1")?.textContent.trim();
      if (!title) return;
      arrivals.disconnect();
      takeBack = say(title, { isTitle: true });
    }
    arrivals.observe(screen, { childList: true, subtree: true });
    sayTitle();
    return () => {
      arrivals.disconnect();
      takeBack?.();
    };
  }, [name, view]);
}

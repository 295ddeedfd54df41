import { useEffect } from "react";
import { SETTLING_MS } from "./settled";

const CONTROLS = "a[href], button, label, summary, [role=button], [role=option], [role^=menuitem]";

const controlAt = (target: EventTarget | null) =>
  target instanceof Element ? target.closest(CONTROLS) : null;

/**
 * Lets the second press of a double click count only for what has had the first one: the next row,
 * another screen or the opposite button may have come to its place. Stands once, at the root.
 */
export function useDoublePresses() {
  useEffect(() => {
    const listening = new AbortController();
    let counted: { control: Element | null; at: number } = { control: null, at: 0 };
    let isStray = false;

    function take(event: MouseEvent) {
      const { type, target, detail, timeStamp } = event;
      if (type === "mousedown") {
        const control = controlAt(target);
        // Somebody quick means each of their presses.
        const isSecond = detail > 1 && timeStamp - counted.at < SETTLING_MS;
        isStray = isSecond && control !== counted.control;
        if (!isStray) counted = { control, at: timeStamp };
      }
      // A key clicks without a count.
      if (!isStray || detail === 0) return;
      event.preventDefault();
      event.stopPropagation();
    }

    for (const type of ["mousedown", "mouseup", "click"] as const) {
      window.addEventListener(type, take, { capture: true, signal: listening.signal });
    }
    return () => listening.abort();
  }, []);
}

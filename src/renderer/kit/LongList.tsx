import { type ReactNode, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { whenNear } from "./nearView";

const PART = 30;

/** In a menu or a select these may lead to any row: the last one, or one that begins so. */
const LEADS_FAR = /^(End|ArrowUp|\S)$/;

interface LongListProps<Row> {
  rows: readonly Row[];
  /** One that is to be there from the beginning, since the keyboard begins with it. */
  current?: Row;
  /** Draws a row as an item with a key. */
  children(row: Row): ReactNode;
}

/**
 * The items of a list that may hold thousands, in a page, a menu or a select. Each part is drawn when
 * the end of the one before comes near.
 */
export function LongList<Row>({ rows, current, children }: LongListProps<Row>) {
  const [drawn, setDrawn] = useState(() => PART + (current ? rows.indexOf(current) : 0));
  const end = useRef<HTMLLIElement>(null);
  const isCut = drawn < rows.length;

  useEffect(() => {
    if (!isCut || !end.current) return;
    const left = new AbortController();
    const stop = whenNear(end.current, () => setDrawn(drawn + PART));
    end.current.closest("[role=listbox], [role=menu]")?.addEventListener(
      "keydown",
      (event) => {
        const { key } = event as KeyboardEvent;
        if (LEADS_FAR.test(key)) flushSync(() => setDrawn(Number.POSITIVE_INFINITY));
      },
      { capture: true, signal: left.signal },
    );
    return () => {
      stop();
      left.abort();
    };
  }, [drawn, isCut]);

  return (
    <>
      {rows.slice(0, drawn).map(children)}
      {isCut && <li ref={end} aria-hidden className="h-px" />}
    </>
  );
}

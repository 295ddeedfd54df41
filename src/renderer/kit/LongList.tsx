import { type ReactNode, useEffect, useMemo, useRef, useState } from "react";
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
  // Each part joins the items that stand there, which are not drawn anew for it. React gets a copy of
  // the list: the same one would mean the same items.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows have other items
  const items = useMemo<ReactNode[]>(() => [], [rows, children]);
  for (const row of rows.slice(items.length, drawn)) items.push(children(row));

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
      {[...items]}
      {isCut && <li ref={end} aria-hidden className="h-px" />}
    </>
  );
}

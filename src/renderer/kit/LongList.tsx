import { type ReactNode, useEffect, useRef, useState } from "react";

const PART = 100;

interface LongListProps<Row> {
  rows: Row[];
  /** Draws a row as an item with a key. */
  children(row: Row): ReactNode;
}

/** The items of a list that may hold thousands: each part is drawn when the one before is read. */
export function LongList<Row>({ rows, children }: LongListProps<Row>) {
  const [drawn, setDrawn] = useState(PART);
  const end = useRef<HTMLLIElement>(null);
  const isCut = drawn < rows.length;

  useEffect(() => {
    if (!isCut || !end.current) return;
    const observer = new IntersectionObserver(
      (entries) => {
        if (entries.some(({ isIntersecting }) => isIntersecting)) setDrawn(drawn + PART);
      },
      { scrollMargin: "600px" },
    );
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [drawn, isCut]);

  return (
    <>
      {rows.slice(0, drawn).map(children)}
      {isCut && <li ref={end} aria-hidden className="h-px" />}
    </>
  );
}

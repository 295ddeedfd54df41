import katex from "katex";
import "katex/dist/katex.css";
import { useLayoutEffect, useRef } from "react";

/** The largest length that a formula can ask for, in its own ems. */
const LARGEST = 10;

interface FormulaProps {
  tex: string;
  /** On a line of its own. */
  isDisplayed: boolean;
}

/** A formula as it is printed; one with a mistake as it is written. */
export function Formula({ tex, isDisplayed }: FormulaProps) {
  const element = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    const formula = element.current as HTMLSpanElement;
    try {
      katex.render(tex, formula, {
        displayMode: isDisplayed,
        throwOnError: false,
        errorColor: "currentColor",
        strict: "warn",
        trust: false,
        maxSize: LARGEST,
      });
    } catch {
      // A few mistakes get past the option above.
      formula.textContent = tex;
    }
  }, [tex, isDisplayed]);
  return (
    <span
      ref={element}
      className={isDisplayed ? "block overflow-x-auto overflow-y-hidden" : undefined}
    />
  );
}

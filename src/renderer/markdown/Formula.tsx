import katex from "katex";
import "katex/dist/katex.css";
import { useContext, useLayoutEffect, useRef } from "react";
import { cn } from "@/renderer/kit/classes";
import "./copiedFormulas";
import { StreamingContext } from "./unclosedCode";

/** The largest length that a formula can ask for, in its own ems. */
const LARGEST = 10;

/** More signs take the page seconds. */
const MOST_SIGNS = 5000;

const DEFINITION = /\\([egx]?def|(re)?newcommand|providecommand)(?![a-z])/i;

/** Definitions make thousands of signs out of a few. The bare markup, which costs little, tells. */
const isTooLong = (tex: string) =>
  tex.length > MOST_SIGNS ||
  (DEFINITION.test(tex) &&
    katex.renderToString(tex, { output: "mathml" }).length > 10 * MOST_SIGNS);

interface FormulaProps {
  tex: string;
  /** On a line of its own. */
  isDisplayed: boolean;
}

/**
 * A formula as it is printed; one with a mistake as it is written. While it is being written, half a
 * command is no mistake: what came before it stays.
 */
export function Formula({ tex, isDisplayed }: FormulaProps) {
  const isStreaming = useContext(StreamingContext);
  const element = useRef<HTMLSpanElement>(null);
  const drawn = useRef("");
  useLayoutEffect(() => {
    if (drawn.current === tex) return;
    const isGrowing = isStreaming && drawn.current !== "";
    const next = document.createElement("span");
    try {
      if (isTooLong(tex)) throw new Error("too long");
      katex.render(tex, next, {
        displayMode: isDisplayed,
        throwOnError: isGrowing,
        errorColor: "currentColor",
        strict: "warn",
        trust: false,
        maxSize: LARGEST,
      });
    } catch {
      if (isGrowing) return;
      // Some mistakes get past the option above.
      next.textContent = tex;
    }
    drawn.current = tex;
    element.current?.replaceChildren(...next.childNodes);
  }, [tex, isDisplayed, isStreaming]);
  return (
    <span
      ref={element}
      // For whoever copies it; those who drag it get its signs only once.
      data-tex={tex}
      data-displayed={isDisplayed ? "" : undefined}
      className={cn(
        "[&_.katex-mathml]:select-none",
        isDisplayed && "block overflow-x-auto overflow-y-hidden",
      )}
    />
  );
}

import type { KeyboardEvent, ReactNode, SyntheticEvent } from "react";

const keep = (event: SyntheticEvent) => event.stopPropagation();

/** Escape goes on: whoever opened the popup waits for it at the document. */
function keepKey(event: KeyboardEvent) {
  if (event.key !== "Escape") event.stopPropagation();
}

/**
 * Stands around what a popup draws. For React it lies within the card, the list or the form of its
 * trigger, and these would take what is pressed, typed and submitted in it as their own.
 */
export function Enclosed({ children }: { children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps events from going further
    <div
      role="presentation"
      className="contents"
      onClick={keep}
      onKeyDown={keepKey}
      onSubmit={keep}
    >
      {children}
    </div>
  );
}

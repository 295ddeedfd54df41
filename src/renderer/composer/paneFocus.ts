import { type RefObject, useEffect } from "react";

/** For whoever begins a chat, wherever that was ordered. */
export function focusComposer() {
  document.querySelector<HTMLElement>("[data-focused=true] textarea[name=draft]")?.focus();
}

/**
 * Whoever turns to a pane can write at once. A press on a control or a field of the pane, or a text
 * selected there, is what they have come for and stays.
 */
export function useFocusWithPane(field: RefObject<HTMLElement | null>, isFocused: boolean) {
  useEffect(() => {
    if (!isFocused) return;
    const left = new AbortController();

    function takeFocus() {
      const pane = field.current?.closest("[data-focused]");
      if (pane?.matches(":active")) {
        // The press that has focused the pane may go on to select text.
        window.addEventListener("pointerup", () => requestAnimationFrame(takeFocus), {
          once: true,
          signal: left.signal,
        });
        return;
      }
      const selection = getSelection();
      const hasSelected = !selection?.isCollapsed && pane?.contains(selection?.anchorNode ?? null);
      if (left.signal.aborted || hasSelected || pane?.contains(document.activeElement)) return;
      field.current?.focus({ preventScroll: true });
    }

    requestAnimationFrame(takeFocus);
    return () => left.abort();
  }, [field, isFocused]);
}

/** So can whoever opens a chat by its link, in the pane that has the attention already. */
export function useFocusAfterLink(
  field: RefObject<HTMLElement | null>,
  sessionId: string | null,
  isFocused: boolean,
) {
  useEffect(() => {
    if (!sessionId || !isFocused) return;
    const frame = requestAnimationFrame(() => {
      if (document.activeElement?.matches("a[aria-current]")) field.current?.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [field, sessionId, isFocused]);
}

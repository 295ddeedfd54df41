import { useEffect } from "react";

const CONTROLS = "a[href], button, input, select, textarea, [tabindex], [contenteditable]";

/** One that is disabled or hidden does not take the focus. */
function takesFocus(control: HTMLElement) {
  control.focus({ preventScroll: true });
  return document.activeElement === control;
}

/** The field in which whoever has done something here goes on, where an element around names one. */
export function nextFieldOf(place: Element | null) {
  const around = place?.closest<HTMLElement>("[data-next-focus]");
  return around?.querySelector<HTMLElement>(around.dataset.nextFocus ?? "") ?? null;
}

/**
 * Hands the focus on from a control that goes from its place in `parent`: to the field that is next
 * there, or else to the nearest control, rather after the place than before it.
 */
export function passFocusOn(parent: Element | null, previous?: Node | null) {
  const field = nextFieldOf(parent);
  if (!parent || (field && takesFocus(field))) return;

  const place = previous?.isConnected ? previous : parent;
  const isAfter = (control: Node) =>
    Boolean(place.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING) &&
    (place === parent || !place.contains(control));
  for (let around: Element | null = parent; around; around = around.parentElement) {
    const controls = [...around.querySelectorAll<HTMLElement>(CONTROLS)].filter(
      ({ tabIndex }) => tabIndex >= 0,
    );
    const after = controls.filter(isAfter);
    const before = controls.filter((control) => !isAfter(control)).reverse();
    if ([...after, ...before].some(takesFocus)) return;
    // A screen that is still to come gets it itself, so that the next key leads into it.
    if (around.localName === "main" && takesFocus(around as HTMLElement)) return;
  }
}

/** What the part was taken from may have gone as well: then the removal of that counts. */
function removalOf(part: Node | null, records: MutationRecord[]): MutationRecord | undefined {
  if (part?.isConnected !== false) return undefined;
  const removal = records.find(({ removedNodes }) =>
    [...removedNodes].some((node) => node.contains(part)),
  );
  return removal && (removalOf(removal.target, records) ?? removal);
}

/** Had the focus before a popup took it, which gives it back. */
let lender: Element | null = null;

/**
 * Whether a dialog that closes gives the focus back by itself. When the lender has gone, it would go
 * to where an earlier popup has come from; left alone, it is handed on from the lender's place.
 */
export function givesFocusBack() {
  const { activeElement } = document;
  const isFree = activeElement === document.body || activeElement?.closest("[data-closed]");
  return Boolean(isFree) && lender?.isConnected !== false;
}

/**
 * Keeps the keyboard in its place when the control that has the focus goes from the page, as a
 * button does whose work is done. Stands once, at the root.
 */
export function useLostFocus() {
  useEffect(() => {
    let focused: Element | null = null;
    let focusedRemoval: MutationRecord | undefined;
    let lenderRemoval: MutationRecord | undefined;

    const removals = new MutationObserver((records) => {
      lenderRemoval = removalOf(lenderRemoval?.target ?? lender, records) ?? lenderRemoval;
      const removal = removalOf(focusedRemoval?.target ?? focused, records);
      if (!removal) return;
      focusedRemoval = removal;
      const handOn = () => {
        const { target, previousSibling } = lenderRemoval ?? removal;
        if (document.activeElement === document.body && target !== document.body) {
          passFocusOn(target as Element, previousSibling);
        }
      };
      // A popup gives the focus back by itself, and so does whatever has borrowed it, which is told
      // of its end only after the next frame.
      requestAnimationFrame(() => setTimeout(handOn));
    });

    function follow({ target }: FocusEvent) {
      focused = target as Element;
      focusedRemoval = undefined;
      if (!focused.closest("[data-base-ui-portal]")) {
        lender = focused;
        lenderRemoval = undefined;
      }
      removals.disconnect();
      for (const control of [focused, lender]) {
        for (let around = control?.parentNode; around; around = around.parentNode) {
          removals.observe(around, { childList: true });
        }
      }
    }

    document.addEventListener("focusin", follow);
    return () => {
      document.removeEventListener("focusin", follow);
      removals.disconnect();
    };
  }, []);
}

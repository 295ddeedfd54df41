import { useEffect, useRef } from "react";

/** Answers true when it has taken the key; the key then goes no further. */
type KeyHandler = (event: KeyboardEvent) => boolean;

interface Layer {
  handle: KeyHandler | null;
}

const layers: Layer[] = [];

/** True while an input method composes a word: its Enter and Escape belong to it alone. */
export function isComposing(event: KeyboardEvent) {
  // Chromium reports the key that ends a composition with code 229 and no composing flag.
  return event.isComposing || event.keyCode === 229;
}

/** True while the key goes to a text that somebody has begun. */
export function isWriting({ target }: KeyboardEvent): boolean {
  const field = target as HTMLTextAreaElement;
  const text: unknown = field.isContentEditable ? field.textContent : field.value;
  return typeof text === "string" && text.trim() !== "";
}

function dispatch(event: KeyboardEvent) {
  if (event.repeat || isComposing(event)) return;
  for (const layer of layers.toReversed()) {
    if (!layer.handle) return;
    if (layer.handle(event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
  }
}

function addLayer(layer: Layer) {
  if (layers.length === 0) window.addEventListener("keydown", dispatch, { capture: true });
  layers.push(layer);
  return () => {
    layers.splice(layers.indexOf(layer), 1);
    if (layers.length === 0) window.removeEventListener("keydown", dispatch, { capture: true });
  };
}

/** Offers every key press to the handler, the newest layer first, for as long as it is active. */
export function useKeyLayer(handle: KeyHandler, active = true) {
  const latest = useRef(handle);
  useEffect(() => {
    latest.current = handle;
  });
  useEffect(() => {
    if (active) return addLayer({ handle: (event) => latest.current(event) });
  }, [active]);
}

/**
 * Keeps keys from the layers below while it is drawn. Popups that have their own key handling
 * (dialogs, menus, selects) draw one inside.
 */
export function KeyBarrier() {
  useEffect(() => addLayer({ handle: null }), []);
  return null;
}

const writesLines = (target: EventTarget | null) =>
  target instanceof HTMLTextAreaElement || (target as HTMLElement).isContentEditable;

/**
 * Makes a held Enter press once, and not also what has the focus next. It still writes many lines.
 * Stands once, at the root.
 */
export function useSinglePresses() {
  useEffect(() => {
    function dropRepeats(event: KeyboardEvent) {
      if (event.key !== "Enter" || !event.repeat || writesLines(event.target)) return;
      event.preventDefault();
      event.stopPropagation();
    }
    window.addEventListener("keydown", dropRepeats, { capture: true });
    return () => window.removeEventListener("keydown", dropRepeats, { capture: true });
  }, []);
}

const ACTS = ["wheel", "pointerdown", "keydown"];

/** Ends what a screen does by itself as soon as the user acts there, who is to be left alone. */
export function endWithNextAct(end: () => void, signal?: AbortSignal) {
  for (const act of ACTS) window.addEventListener(act, end, { capture: true, signal });
}

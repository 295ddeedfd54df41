import { setMaxListeners } from "node:events";

let current = begin();

function begin(): AbortController {
  const controller = new AbortController();
  setMaxListeners(0, controller.signal);
  return controller;
}

/** Aborts at the next reset: whatever is open or planned then belongs to the old data. */
export function lifetime(): AbortSignal {
  return current.signal;
}

export function endLifetime(): void {
  current.abort();
  current = begin();
}

export function later(ms: number, work: () => void): void {
  const { signal } = current;
  setTimeout(() => {
    if (!signal.aborted) work();
  }, ms).unref();
}

/** Resolves as soon as the window can be seen, and never after the signal has ended. */
export function untilVisible(signal?: AbortSignal) {
  return new Promise<void>((resolve) => {
    if (!document.hidden) return resolve();
    const options = { signal, once: true };
    document.addEventListener("visibilitychange", () => resolve(), options);
  });
}

let current = new AbortController();

/** Aborts at the next reset: whatever is open or planned then belongs to the old data. */
export function lifetime(): AbortSignal {
  return current.signal;
}

export function endLifetime(): void {
  current.abort();
  current = new AbortController();
}

export function later(ms: number, work: () => void): void {
  const { signal } = current;
  setTimeout(() => {
    if (!signal.aborted) work();
  }, ms).unref();
}

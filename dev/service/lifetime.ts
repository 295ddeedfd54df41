const endings = new Set<() => void>();

/**
 * Whatever is open or planned belongs to the data of its time, and ends with it. Returns the way to
 * take the work back once it has ended by itself.
 */
export function atReset(work: () => void): () => void {
  endings.add(work);
  return () => endings.delete(work);
}

export function endLifetime(): void {
  for (const work of endings) work();
  endings.clear();
}

export function later(ms: number, work: () => void): void {
  const timer = setTimeout(() => {
    takeBack();
    work();
  }, ms);
  timer.unref();
  const takeBack = atReset(() => clearTimeout(timer));
}

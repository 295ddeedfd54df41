/** Something that happens now and then, and whoever wants to hear of it. */
export function createNotice<Details extends unknown[] = []>() {
  const listeners = new Set<(...details: Details) => void>();
  return {
    raise(...details: Details) {
      // One listener may cancel another.
      for (const listener of [...listeners]) if (listeners.has(listener)) listener(...details);
    },
    subscribe(listener: (...details: Details) => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },
  };
}

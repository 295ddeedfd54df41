/** How many are kept that nobody uses by now. */
const KEPT = 20;

/**
 * A table of what can be had again. It forgets what has not been used for longest, or a client that stays
 * open for days would fill the memory. What is still in use stays, however much that is.
 */
export function createLastUsed<Value>(isInUse: (value: Value) => boolean = () => false) {
  const values = new Map<string, Value>();

  function set(key: string, value: Value) {
    values.delete(key);
    values.set(key, value);
    const left = [...values].filter(([, each]) => !isInUse(each));
    for (const [oldest] of left.slice(0, -KEPT)) values.delete(oldest);
  }

  function get(key: string) {
    const value = values.get(key);
    if (value !== undefined) set(key, value);
    return value;
  }

  return { get, set, all: () => [...values.values()] };
}

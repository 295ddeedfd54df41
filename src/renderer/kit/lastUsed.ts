/**
 * A table of what can be had again. It forgets what has not been used for longest, or a client that stays
 * open for days would fill the memory.
 */
export function createLastUsed<Value>(most = 20) {
  const values = new Map<string, Value>();

  function set(key: string, value: Value) {
    values.delete(key);
    values.set(key, value);
    for (const oldest of [...values.keys()].slice(0, -most)) values.delete(oldest);
  }

  function get(key: string) {
    const value = values.get(key);
    if (value !== undefined) set(key, value);
    return value;
  }

  return { get, set };
}

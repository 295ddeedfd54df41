/**
 * A value from the profile's local storage. `parse` answers undefined for a text that is not one
 * of its own; a missing, broken or unreadable entry reads the same way.
 */
export function readStored<Value>(
  key: string,
  parse: (text: string) => Value | undefined,
): Value | undefined {
  try {
    const text = localStorage.getItem(key);
    return text === null ? undefined : parse(text);
  } catch {
    return undefined;
  }
}

/** The same for entries that hold JSON; `check` sees the parsed value. */
export function readStoredJson<Value>(
  key: string,
  check: (value: unknown) => Value | undefined,
): Value | undefined {
  return readStored(key, (text) => check(JSON.parse(text)));
}

let onWritten = () => {};

/** Acts whenever an entry has changed. */
export function whenWritten(act: () => void) {
  onWritten = act;
}

/**
 * Stores the text, or removes the entry for null. A storage that refuses is no failure: the running
 * interface goes on with the new value, and the next start has the old one. Answers which it was.
 */
export function writeStored(key: string, text: string | null) {
  try {
    if (text === null) localStorage.removeItem(key);
    else localStorage.setItem(key, text);
  } catch {
    return false;
  }
  onWritten();
  return true;
}

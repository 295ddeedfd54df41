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

function parseRecord(text: string) {
  const [, writtenAt, json] = /^(\d+) (.+)$/s.exec(text) ?? [];
  return json
    ? { writtenAt: Number(writtenAt), value: JSON.parse(json) as unknown, json }
    : undefined;
}

/** The records whose keys begin so, by the rest of their keys, from the longest left to the latest. */
export const readRecords = (prefix: string) =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(prefix))
    .flatMap((key) => {
      const record = readStored(key, parseRecord);
      return record ? { id: key.slice(prefix.length), ...record } : [];
    })
    .sort((one, other) => one.writtenAt - other.writtenAt);

/** Stores a record, which may give way to others once it has been left for long. */
export const writeRecord = (key: string, json: string, writtenAt = Date.now()) =>
  writeStored(key, `${writtenAt} ${json}`);

let onWritten = () => {};
let onFull = () => {};

/** Acts whenever an entry has changed. */
export function whenWritten(act: () => void) {
  onWritten = act;
}

/** Acts when there is room for an entry only in place of others, or none at all. */
export function whenFull(act: () => void) {
  onFull = act;
}

function fits(key: string, text: string) {
  try {
    localStorage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

const LEFT_MS = 90 * 24 * 3_600_000;

/** Takes away records that nobody has touched for long, or none if all of them are not enough. */
function fitsInPlaceOfOthers(key: string, text: string) {
  const left = readRecords("").filter(({ writtenAt }) => Date.now() - writtenAt > LEFT_MS);
  for (const record of left) {
    localStorage.removeItem(record.id);
    if (fits(key, text)) return true;
  }
  for (const { id, json, writtenAt } of left) writeRecord(id, json, writtenAt);
  return false;
}

/**
 * Stores the text, or removes the entry for null. A storage that refuses is no failure: the running
 * interface goes on with the new value, and the next start has the old one. Answers which it was.
 */
export function writeStored(key: string, text: string | null) {
  if (text === null) localStorage.removeItem(key);
  else if (!fits(key, text)) {
    onFull();
    if (!fitsInPlaceOfOthers(key, text)) return false;
  }
  onWritten();
  return true;
}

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

/** When a record was written. Any other entry has no such time. */
const timeOf = (text: string) => Number(/^\d+(?= )/.exec(text)?.[0]);

/** The entries of records whose keys begin so, from the one that was left first to the latest. */
const listRecords = (prefix: string) =>
  Object.keys(localStorage)
    .filter((key) => key.startsWith(prefix))
    .map((key) => ({ key, text: localStorage.getItem(key) ?? "" }))
    .filter(({ text }) => timeOf(text))
    .sort((one, other) => timeOf(one.text) - timeOf(other.text));

function parseRecord(text: string) {
  const json = text.slice(text.indexOf(" ") + 1);
  return { json, value: JSON.parse(json) as unknown };
}

/** The same records by the rest of their keys, with their values and these as JSON. */
export const readRecords = (prefix: string) =>
  listRecords(prefix).flatMap(({ key }) => {
    const record = readStored(key, parseRecord);
    return record ? { id: key.slice(prefix.length), ...record } : [];
  });

/** Stores a record, which may give way to others once it has been left for long. */
export const writeRecord = (key: string, json: string) => writeStored(key, `${Date.now()} ${json}`);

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

/** The latest texts of the entries that have no room, until something is taken away. */
const homeless = new Map<string, string>();

/** Whether the next start would find the entry as it was written last. */
export const hasRoom = (key: string) => !homeless.has(key);

const LEFT_MS = 90 * 24 * 3_600_000;

/**
 * Takes away the records that were left first, as many as it needs, or none if all are not enough. To
 * another record only those give way that nobody has touched for long.
 */
function fitsInPlaceOfRecords(key: string, text: string) {
  const latest = (timeOf(text) || Number.POSITIVE_INFINITY) - LEFT_MS;
  const left = listRecords("").filter(
    (record) => record.key !== key && timeOf(record.text) < latest,
  );
  const last = left.findIndex((record) => {
    localStorage.removeItem(record.key);
    return fits(key, text);
  });
  if (last < 0) {
    for (const record of left) fits(record.key, record.text);
    return false;
  }
  for (const gone of left.slice(0, last + 1)) {
    // Else a later text of the same record waits for room already.
    if (hasRoom(gone.key)) homeless.set(gone.key, gone.text);
  }
  return true;
}

/** What has lost its place last has it back first. */
function storeHomeless() {
  for (const [key, text] of [...homeless].reverse()) {
    if (fits(key, text) || fitsInPlaceOfRecords(key, text)) homeless.delete(key);
  }
}

/**
 * Stores the text, or removes the entry for null. A storage that refuses is no failure: the running
 * interface goes on with the new value, and the next start has the old one unless there is room by then.
 */
export function writeStored(key: string, text: string | null) {
  homeless.delete(key);
  if (text === null) {
    localStorage.removeItem(key);
    storeHomeless();
  } else if (!fits(key, text)) {
    onFull();
    if (!fitsInPlaceOfRecords(key, text)) homeless.set(key, text);
  }
  onWritten();
}

// Reads values that came from agents and tools, of whose form nothing is certain.

export type PlainRecord = Record<string, unknown>;

export function asRecord(value: unknown): PlainRecord | undefined {
  const isRecord = typeof value === "object" && value !== null && !Array.isArray(value);
  return isRecord ? (value as PlainRecord) : undefined;
}

export function recordsIn(value: unknown): PlainRecord[] {
  return Array.isArray(value) ? value.filter(asRecord) : [];
}

/** The text without the blanks around it; empty for anything else. */
export function trimmedText(value: unknown) {
  return typeof value === "string" ? value.trim() : "";
}

/** A record, or the record that a text holds as JSON. */
export function tryParseJsonRecord(value: unknown) {
  if (typeof value !== "string") return asRecord(value);
  try {
    return asRecord(JSON.parse(value));
  } catch {
    return undefined;
  }
}

export type JsonObject = Record<string, unknown>;

export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === "object" && value !== null && !Array.isArray(value);

// What is missing or of another kind reads as empty.

export const objectOf = (value: unknown): JsonObject => (isJsonObject(value) ? value : {});

export const objectsOf = (list: unknown): JsonObject[] =>
  Array.isArray(list) ? list.filter(isJsonObject) : [];

export const textOf = (value: unknown): string => (typeof value === "string" ? value : "");

/** Any value as a text. An object may refuse to become one by itself, so it is written out. */
export const asText = (value: unknown): string =>
  typeof value === "string" ? value : JSON.stringify(value);

/** The first of these members that holds a text. */
export function firstText(object: unknown, ...names: string[]): string {
  const members = objectOf(object);
  const name = names.find((each) => textOf(members[each]));
  return name === undefined ? "" : textOf(members[name]);
}

/** The object that a line of output holds, or null when it holds anything else. */
export function parseJsonObject(line: string): JsonObject | null {
  try {
    const value: unknown = JSON.parse(line);
    return isJsonObject(value) ? value : null;
  } catch {
    return null;
  }
}

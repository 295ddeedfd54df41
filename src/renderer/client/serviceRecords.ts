/** A record as the service has sent it, of whose fields nothing is certain. */
export type ServiceRecord = Record<string, unknown>;

// Rules for reading one value. None of them fails.

export function strOrNull(value: unknown) {
  return value === undefined || value === null || typeof value === "object" ? null : String(value);
}

export const textOf = (value: unknown) => strOrNull(value) ?? "";

/** Takes nothing but a text for one, where `strOrNull` also writes out a number. */
export const ifText = (value: unknown) => (typeof value === "string" ? value : null);

/** The text without the blanks around it; empty for anything else. */
export const trimmedText = (value: unknown) => ifText(value)?.trim() ?? "";

/** A text as it is; null also for a blank one. */
export const filledText = (value: unknown) => (trimmedText(value) ? (value as string) : null);

export function numberOrNull(value: unknown) {
  const number = typeof value === "object" ? Number.NaN : Number(value);
  return Number.isNaN(number) ? null : number;
}

export const isTrue = (value: unknown) => value === true;

/** For what differs from false when the service does not say. */
export const flagIfSaid = (value: unknown) => (typeof value === "boolean" ? value : undefined);

export function stringArray(value: unknown) {
  return Array.isArray(value) ? value.filter((entry) => typeof entry === "string") : [];
}

export function recordOrNull(value: unknown) {
  const isRecord = typeof value === "object" && value !== null && !Array.isArray(value);
  return isRecord ? (value as ServiceRecord) : null;
}

/** A record, or the one that a text holds as JSON. */
export function parseRecord(value: unknown) {
  if (typeof value !== "string") return recordOrNull(value);
  try {
    return recordOrNull(JSON.parse(value));
  } catch {
    return null;
  }
}

/** The record that a reply must be. Anything else says nothing, least of all that a list is empty. */
export function replyRecord(reply: unknown) {
  const record = recordOrNull(reply);
  if (!record) throw new SyntaxError("The service has sent no record.");
  return record;
}

/**
 * What an order has made, as a reply names it. A reply without an id tells as little of the order as
 * none at all.
 */
export function madeRecord(value: unknown) {
  const id = textOf(replyRecord(value).id);
  if (!id) throw new SyntaxError("The service has not named what it has made.");
  return { id };
}

/** The rows of a list. Whatever is no record costs its own row only. */
export function recordsOf<Row extends object = ServiceRecord>(value: unknown) {
  return (Array.isArray(value) ? value : []).filter(recordOrNull) as Row[];
}

/** The same for a list that a reply must hold under this name. */
export function replyRecords(reply: unknown, name: string) {
  const list = replyRecord(reply)[name];
  if (!Array.isArray(list)) throw new SyntaxError("The service has sent no list.");
  return recordsOf(list);
}

/** The same for a list that a reply may leave out when there is nothing in it. */
export const recordsIfAny = (reply: unknown, name: string) =>
  replyRecords({ [name]: replyRecord(reply)[name] ?? [] }, name);

type FieldRules = Record<string, (value: unknown) => unknown>;

export type FieldsOf<Rules extends FieldRules> = {
  [Name in keyof Rules]: ReturnType<Rules[Name]>;
};

/** Reads the fields that have a rule, and no others. */
export function readFields<Rules extends FieldRules>(record: ServiceRecord, rules: Rules) {
  const fields = Object.entries(rules).map(([name, read]) => [name, read(record[name])]);
  return Object.fromEntries(fields) as FieldsOf<Rules>;
}

/** Reads such a list, and of its rows the fields that have a rule. */
export const readRows = <Rules extends FieldRules>(reply: unknown, name: string, rules: Rules) =>
  replyRecords(reply, name).map((row) => readFields(row, rules));

/** Makes the rule for a list of such records. */
export function listReader<Rules extends FieldRules>(rules: Rules) {
  return (value: unknown) => recordsOf(value).map((record) => readFields(record, rules));
}

/** Makes the rule for a record that may be missing. */
export function recordReader<Rules extends FieldRules>(rules: Rules) {
  return (value: unknown) => {
    const record = recordOrNull(value);
    return record && readFields(record, rules);
  };
}

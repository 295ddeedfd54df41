import { dequal } from "dequal";

/** A save of one value that nobody has answered. It may have been made all the same. */
export interface UnansweredSave<Value = unknown> {
  /** What its writer had made of the value. */
  written: Value;
  /** What was to be stored then, with the changes of others in it. */
  stored: Value;
}

/**
 * Where a change of a value begins that is laid on what the service says `now`. Say that somebody has made
 * "Tuesday" of "Monday" in a save without an answer, and "Wednesday" since. Where the service says "Tuesday",
 * that is their own, and "Wednesday" comes in its place. Where it says "Friday", others have changed "Monday".
 */
export function beginningOf<Value>(
  base: Value,
  now: Value,
  saves: readonly UnansweredSave<Value>[] = [],
  isSame: (one: Value, other: Value) => boolean = Object.is,
) {
  const own = saves.findLast(({ stored }) => isSame(stored, now));
  return own ? own.written : base;
}

/** Remembers one more, but what was tried again only once. */
export const withSave = <Value>(
  saves: readonly UnansweredSave<Value>[] = [],
  save: UnansweredSave<Value>,
) => [...saves.filter((other) => !dequal(other, save)), save];

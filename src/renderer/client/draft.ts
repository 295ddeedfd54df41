import { useEffect, useState } from "react";
import { isTextLetGo, useLeaveGuard } from "@/renderer/kit/leaving";
import { createStore } from "@/renderer/kit/store";
import { memberSignal } from "./session/memberScope";
import { createOwnedStore } from "./session/ownedStore";

type Fingerprint<Fields> = (copy: Fields) => string;

/** Names in a list have no order. Records, which all read the same to `sort`, stay in theirs. */
const keyOf = (value: unknown) => JSON.stringify(Array.isArray(value) ? [...value].sort() : value);
const isEqual = (a: unknown, b: unknown) => a === b || keyOf(a) === keyOf(b);

const isTable = (value: unknown): value is Record<string, unknown[]> | null =>
  typeof value === "object" && Object.values(value ?? {}).every(Array.isArray);

/** Each entry of a list counts by itself, and so does each list in a table. */
function withChange(before: unknown, after: unknown, now: unknown): unknown {
  if (isEqual(before, after) || isEqual(after, now)) return now;
  if (Array.isArray(before) && Array.isArray(after) && Array.isArray(now)) {
    const isIn = (list: unknown[]) => (entry: unknown) => list.some((each) => isEqual(each, entry));
    const [isOld, isOwn, stands] = [isIn(before), isIn(after), isIn(now)];
    const others = now.filter((entry) => !isOld(entry) && !isOwn(entry));
    return [...after.filter((entry) => !isOld(entry) || stands(entry)), ...others];
  }
  if (isTable(before) && isTable(after) && isTable(now)) {
    return withChanges(before ?? {}, after ?? {}, now ?? {});
  }
  return after;
}

/** What has been changed from `before` to `after`, on top of the record as it is `now`. */
function withChanges<Fields extends object, Now extends Partial<Fields>>(
  before: Fields,
  after: Fields,
  now: Now,
) {
  const names = Object.keys({ ...now, ...before, ...after }) as (keyof Fields)[];
  const fields = names.map((name) => [name, withChange(before[name], after[name], now[name])]);
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined)) as Now;
}

/** Lays what the user has changed on the record as it is by now. */
export type Mine<Fields> = <Now extends Partial<Fields>>(now: Now) => Now;

/**
 * A copy of a record that somebody edits. What they have typed is never replaced: not by a reload,
 * and not by the answer to a save that began before. The rest follows the record.
 */
export function createDraft<Fields extends object>(
  record: Fields,
  fingerprint: Fingerprint<Fields> = JSON.stringify,
) {
  const store = createStore({ saved: record, copy: record });
  let loaded = record;
  let lastSave: Promise<unknown> = Promise.resolve();

  const isChanged = ({ saved, copy } = store.get()) =>
    fingerprint(withChanges(saved, copy, saved)) !== fingerprint(saved);

  /** Drops what has been typed. After a deletion, it lets the user go unasked. */
  function reset(record = store.get().saved) {
    store.set({ saved: record, copy: record });
  }

  /** A reload has brought the record. */
  function take(record: Fields) {
    if (isEqual(record, loaded)) return;
    loaded = record;
    store.set(({ saved, copy }) => ({ saved: record, copy: withChanges(saved, copy, record) }));
  }

  function change(fields: Partial<Fields> | ((copy: Fields) => Partial<Fields>)) {
    store.set(({ saved, copy }) => {
      const changed = typeof fields === "function" ? fields(copy) : fields;
      return { saved, copy: { ...copy, ...changed } };
    });
  }

  /**
   * Saves the copy, when something in it has changed. `send` answers the record as it is saved then;
   * one from `useLoaded` also goes to its `put` there. Saves run one after another.
   */
  function save(send: (mine: Mine<Fields>, copy: Fields) => Promise<Fields>) {
    const next = async () => {
      const { saved, copy } = store.get();
      if (!isChanged()) return saved;
      const mine: Mine<Fields> = (now) => withChanges(saved, copy, now);
      const stored = await send(mine, copy);
      store.set((present) => {
        const sent = mine(present.saved);
        return { saved: stored, copy: withChanges(sent, present.copy, stored) };
      });
      return stored;
    };
    const saving = lastSave.then(next, next);
    lastSave = saving;
    return saving;
  }

  return { ...store, isChanged, change, save, reset, take };
}

/** The copies of those whose session has ended while they wrote, by the names of their records. */
const interrupted = createOwnedStore<Record<string, unknown>>(() => ({}));

/** A copy that goes on where the end of the session has interrupted it, without its secrets. */
function openDraft<Fields extends object>(
  name: string,
  record: Fields,
  fingerprint?: Fingerprint<Fields>,
  secrets: Partial<Fields> = {},
) {
  const own = interrupted.present();
  const member = memberSignal();
  const found = own.get()[name] as { saved: Fields; copy: Fields } | undefined;
  const draft = createDraft(found?.saved ?? record, fingerprint);
  if (found) draft.change(found.copy);

  function follow() {
    own.set(({ [name]: _, ...others }) => others);
    const keep = () => {
      const { saved, copy } = draft.get();
      const kept = { saved, copy: { ...copy, ...secrets } };
      if (draft.isChanged(kept) && !isTextLetGo()) own.set({ ...own.get(), [name]: kept });
    };
    member.addEventListener("abort", keep);
    return () => member.removeEventListener("abort", keep);
  }

  return { ...draft, follow };
}

/**
 * Lets a screen edit a copy of a record, and nobody leave it unasked while it is unsaved. `name`
 * tells the record from all others; the component belongs to this one, with its id as `key`. Copies
 * with the same `fingerprint` are the same: what it leaves out never counts as a change. `secrets`
 * names the fields that don't outlast the session, with what stands in them then.
 */
export function useDraft<Fields extends object>(
  name: string,
  record: Fields,
  fingerprint?: Fingerprint<Fields>,
  secrets?: Partial<Fields>,
) {
  const [draft] = useState(() => openDraft(name, record, fingerprint, secrets));
  useEffect(() => draft.follow(), [draft]);
  useEffect(() => draft.take(record), [draft, record]);
  const state = draft.use();
  const isChanged = draft.isChanged(state);
  useLeaveGuard(isChanged);
  return {
    /** The copy as it stands in the fields. */
    value: state.copy,
    /** The record as it was loaded or saved last. */
    saved: state.saved,
    isChanged,
    change: draft.change,
    save: draft.save,
    reset: draft.reset,
  };
}

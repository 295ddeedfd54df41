import { dequal } from "dequal";
import { useEffect, useMemo, useState } from "react";
import { readStoredLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { useLeaveGuard } from "@/renderer/kit/leaving";
import { createStore } from "@/renderer/kit/store";
import { toast } from "@/renderer/kit/toast";
import { openEdit } from "./interruptedEdits";
import { mergeRows, mergeTexts } from "./mergedText";
import { recordOrNull } from "./serviceRecords";
import { beginningOf, type UnansweredSave, withSave } from "./unansweredSaves";

const TELLING_MS = 10_000;

const getDraftMessages = messageTable(
  { contested: "在你写完之前，有人改了同一处。保存时会以你写的为准。" },
  {
    contested:
      "Somebody has changed the same passage before you were done. Saving puts yours in its place.",
  },
);

type Fingerprint<Fields> = (copy: Fields) => string;
type Table = Readonly<Record<string, unknown>>;

/** Ids or names, whose order says nothing. */
const isNames = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((entry) => typeof entry === "string");

const isTableOfNames = (value: unknown): value is Table | null =>
  typeof value === "object" && Object.values(value ?? {}).every(isNames);

const fieldsOf = (value: unknown) => Object.keys(recordOrNull(value) ?? {}).toSorted();

const isSame = (a: unknown, b: unknown) =>
  isNames(a) && isNames(b) ? dequal(a.toSorted(), b.toSorted()) : dequal(a, b);

/** What becomes of a value that one has changed from `base` to `mine`, and others to `theirs`. */
function merge(base: unknown, mine: unknown, theirs: unknown): unknown {
  if (isSame(base, mine) || isSame(mine, theirs)) return theirs;
  if (isSame(base, theirs)) return mine;
  if (isNames(base) && isNames(mine) && isNames(theirs)) {
    const kept = theirs.filter((name) => mine.includes(name) || !base.includes(name));
    return [...new Set([...kept, ...mine.filter((name) => !base.includes(name))])];
  }
  if (isTableOfNames(base) && isTableOfNames(mine) && isTableOfNames(theirs)) {
    return mergeEach(base ?? {}, mine ?? {}, theirs ?? {});
  }
  if (Array.isArray(base) && Array.isArray(mine) && Array.isArray(theirs)) {
    return mergeRows(base, mine, theirs);
  }
  // Settings of one kind.
  const fields = fieldsOf(base);
  if (fields.length > 0 && dequal(fieldsOf(mine), fields) && dequal(fieldsOf(theirs), fields)) {
    return mergeEach(base as Table, mine as Table, theirs as Table);
  }
  if (typeof base === "string" && typeof mine === "string" && typeof theirs === "string") {
    return mergeTexts(base, mine, theirs);
  }
  return mine;
}

function mergeEach(base: Table, mine: Table, theirs: Table) {
  const names = Object.keys({ ...theirs, ...mine });
  const merged = names.map((name) => [name, merge(base[name], mine[name], theirs[name])]);
  return Object.fromEntries(merged.filter(([, value]) => value !== undefined));
}

/** Lays what the user has changed on the record as it is by now. */
export type Mine<Fields> = <Now extends Partial<Fields>>(now: Now) => Now;

/** Those of each field. */
type Saves = Readonly<Record<string, readonly UnansweredSave[]>>;

function withSaves(before: Saves, typed: Table, laid: Table): Saves {
  const saves = Object.keys(typed)
    .filter((name) => name in laid)
    .map((name) => [name, withSave(before[name], { written: typed[name], stored: laid[name] })]);
  return { ...before, ...Object.fromEntries(saves) };
}

interface Editing<Fields> {
  /** As it was loaded or saved last. */
  record: Fields;
  /** The fields in which somebody has typed since their last save. */
  typed: Partial<Fields>;
  /** The record, but in those fields as it was when they began: what they have changed starts there. */
  base: Fields;
  unanswered: Saves;
}

/** Goes on with what is `typed` on another record, but for what changes nothing there. */
function editingOf<Fields extends object>(
  record: Fields,
  typed: Partial<Fields>,
  before: Fields,
  unanswered: Saves = {},
): Editing<Fields> {
  const names = (Object.keys(typed) as (keyof Fields)[]).filter(
    (name) => !isSame(merge(before[name], typed[name], record[name]), record[name]),
  );
  const pick = (from: Partial<Fields>) =>
    Object.fromEntries(names.map((name) => [name, from[name]]));
  const base = { ...record, ...pick(before) };
  return { record, typed: pick(typed) as Partial<Fields>, base, unanswered };
}

/** Where the changes begin that are laid on a record as it is `now`. */
function baseBelow<Fields extends object>({ base, unanswered }: Editing<Fields>, now: object) {
  const beginnings = Object.entries(now).map(([name, value]) => [
    name,
    beginningOf((base as Table)[name], value, unanswered[name], isSame),
  ]);
  return { ...base, ...Object.fromEntries(beginnings) } as Table;
}

/** Whether others have changed the very passages in which somebody has typed. */
function isContested<Fields extends object>(editing: Editing<Fields>) {
  const record = editing.record as Table;
  const base = baseBelow(editing, record);
  return Object.entries(editing.typed).some(([name, mine]) => {
    const [before, theirs] = [base[name], record[name]];
    return !isSame(merge(before, mine, theirs), merge(before, theirs, mine));
  });
}

const copyOf = <Fields extends object>({ base, typed }: Editing<Fields>): Fields => ({
  ...base,
  ...typed,
});

/**
 * A copy of a record that somebody edits. What they have typed is never replaced: not by a reload,
 * and not by the answer to a save that began before. The rest follows the record.
 */
export function createDraft<Fields extends object>(
  record: Fields,
  fingerprint: Fingerprint<Fields> = JSON.stringify,
) {
  const store = createStore(editingOf(record, {}, record));
  let loaded = record;
  let lastSave: Promise<unknown> = Promise.resolve();

  const changeOf = (editing: Editing<Fields>): Mine<Fields> => {
    const copy = copyOf(editing) as Table;
    return <Now extends Partial<Fields>>(now: Now) =>
      mergeEach(baseBelow(editing, now), copy, now as Table) as Now;
  };

  const isChanged = (editing = store.get()) =>
    fingerprint(changeOf(editing)(editing.base)) !== fingerprint(editing.base);

  /** Drops what has been typed. After a deletion, it lets the user go unasked. */
  const reset = (record = store.get().record) =>
    store.set(({ unanswered }) => editingOf(record, {}, record, unanswered));

  /** A reload has brought the record. */
  function take(record: Fields) {
    if (dequal(record, loaded)) return;
    loaded = record;
    store.set(({ typed, base, unanswered }) => editingOf(record, typed, base, unanswered));
  }

  function change(fields: Partial<Fields> | ((copy: Fields) => Partial<Fields>)) {
    store.set((editing) => {
      const typed = typeof fields === "function" ? fields(copyOf(editing)) : fields;
      return { ...editing, typed: { ...editing.typed, ...typed } };
    });
  }

  /**
   * Saves the copy, when something in it has changed. `send` answers the record as it is saved then;
   * one from `useLoaded` also goes to its `put` there. Saves run one after another.
   */
  function save(send: (mine: Mine<Fields>, copy: Fields) => Promise<Fields>) {
    const next = async () => {
      const sent = store.get();
      if (!isChanged()) return;
      const copy = copyOf(sent);
      const lay: Mine<Fields> = (now) => {
        const { unanswered } = store.get();
        const laid = changeOf({ ...sent, unanswered })(now);
        const next = withSaves(unanswered, sent.typed as Table, laid as Table);
        store.set((editing) => ({ ...editing, unanswered: next }));
        return laid;
      };
      const stored = await send(lay, copy);
      store.set(({ typed, base }) => {
        const since = Object.entries(typed).filter(
          ([name, value]) => value !== sent.typed[name as keyof Fields],
        );
        const begun = { ...base, ...sent.typed };
        return editingOf(stored, Object.fromEntries(since) as Partial<Fields>, begun);
      });
    };
    const saving = lastSave.then(next, next);
    lastSave = saving;
    return saving;
  }

  return { ...store, isChanged, change, save, reset, take };
}

/** A copy that goes on where it was interrupted, without its secrets. */
function openDraft<Fields extends object>(
  name: string,
  record: Fields,
  fingerprint?: Fingerprint<Fields>,
  secrets: Partial<Fields> = {},
) {
  const draft = createDraft(record, fingerprint);
  const hide = <Some extends object>(fields: Some): Some => ({ ...fields, ...secrets });
  const edit = openEdit<Omit<Editing<Fields>, "record">>(name);
  const { found } = edit;
  if (found) draft.set(editingOf(record, found.typed, found.base, found.unanswered));

  function follow() {
    if (found && isContested(draft.get())) {
      toast.warning(getDraftMessages(readStoredLocale()).contested, TELLING_MS);
    }
    return edit.follow(draft, () => {
      const { typed, base, unanswered } = draft.get();
      if (Object.keys(typed).length === 0) return null;
      const shown = Object.entries(unanswered).filter(([name]) => !(name in secrets));
      return { typed: hide(typed), base: hide(base), unanswered: Object.fromEntries(shown) };
    });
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
  const editing = draft.use();
  const isChanged = draft.isChanged(editing);
  useLeaveGuard(isChanged);
  return {
    /** The copy as it stands in the fields. */
    value: useMemo(() => copyOf(editing), [editing]),
    /** The record as it was loaded or saved last. */
    saved: editing.record,
    isChanged,
    change: draft.change,
    save: draft.save,
    reset: draft.reset,
  };
}

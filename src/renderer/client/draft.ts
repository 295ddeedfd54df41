import { useEffect, useState } from "react";
import { isTextLetGo, useLeaveGuard } from "@/renderer/kit/leaving";
import { createStore } from "@/renderer/kit/store";
import { memberSignal } from "./session/memberScope";
import { createOwnedStore } from "./session/ownedStore";

type Fingerprint<Fields> = (copy: Fields) => string;

/**
 * A copy of a record that somebody edits. What they have typed is never replaced: not by a reload,
 * and not by the answer to a save that began before.
 */
export function createDraft<Fields extends object>(
  record: Fields,
  fingerprint: Fingerprint<Fields> = JSON.stringify,
) {
  const store = createStore({ saved: record, copy: record });
  let lastSave: Promise<unknown> = Promise.resolve();

  const isSame = (a: Fields, b: Fields) => fingerprint(a) === fingerprint(b);
  const isChanged = ({ saved, copy } = store.get()) => !isSame(saved, copy);

  /**
   * Drops what has been typed: back to what was saved last, or on to `record`. After a deletion, it
   * lets the user go unasked.
   */
  function reset(record = store.get().saved) {
    store.set({ saved: record, copy: record });
  }

  /** A reload has brought the record. */
  function take(record: Fields) {
    if (!isChanged() && !isSame(record, store.get().saved)) reset(record);
  }

  function change(fields: Partial<Fields> | ((copy: Fields) => Partial<Fields>)) {
    store.set(({ saved, copy }) => {
      const changed = typeof fields === "function" ? fields(copy) : fields;
      return { saved, copy: { ...copy, ...changed } };
    });
  }

  /** What was typed while a save ran, on top of what the service has made of the rest. */
  function settle(sent: Fields, saved: Fields) {
    const { copy } = store.get();
    const names = Object.keys(copy) as (keyof Fields)[];
    const typed = names.filter((name) => copy[name] !== sent[name]);
    const kept = Object.fromEntries(typed.map((name) => [name, copy[name]]));
    store.set({ saved, copy: { ...saved, ...kept } });
  }

  /**
   * Saves the copy, when something in it has changed. `send` answers the record as it is saved now,
   * or nothing when that is what was sent; a record from `useLoaded` also goes to its `put` there.
   * Saves run one after another, so that each starts from the version that the last one has left.
   */
  function save(send: (copy: Fields) => Promise<Fields | undefined>) {
    const next = async () => {
      const { copy } = store.get();
      if (isChanged()) settle(copy, (await send(copy)) ?? copy);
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
  const draft = createDraft(record, fingerprint);
  const own = interrupted.present();
  const member = memberSignal();
  const found = own.get()[name];
  if (found) draft.set(found as ReturnType<typeof draft.get>);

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

import { dequal } from "dequal";
import { readStored, readStoredJson, writeStored } from "@/renderer/kit/storage";
import { createStore, createStoreHook, type Store } from "@/renderer/kit/store";
import {
  currentMember,
  inMemberScope,
  type Member,
  nameOfMember,
  subscribeMember,
} from "./memberScope";
import { personAtStart } from "./profile";

interface OwnedPart<State> extends Store<State> {
  /** Whether the next start would find the state as it is now. */
  isStored(): boolean;
}

interface MembersStore<State, Part = Store<State>> extends Store<State> {
  /**
   * The state of whoever works here now, which stays theirs. Work that may end when somebody else
   * works here takes it at its beginning.
   */
  present(): Part;
}

type OwnedStore<State> = MembersStore<State, OwnedPart<State>>;

interface StoredPlace<State> {
  key: string;
  /** Sees what was stored; undefined for what is not a state. */
  check(value: unknown): State | undefined;
  /** What of the state is stored, when that is not all of it. */
  form?(state: State): unknown;
}

const stores = new Map<string, OwnedStore<unknown>>();

/**
 * State that belongs to one person in one organisation. Each of them begins with a state of their
 * own and finds it again, with a `stored` place also after a restart; nobody else does. While
 * nobody is signed in there is a state, too, which the next sign-in ends.
 */
export function createOwnedStore<State>(
  begin: () => State,
  stored?: StoredPlace<State>,
): OwnedStore<State> {
  if (!stored) return ownedStore(begin);
  // Two under one key would write over each other.
  const known = stores.get(stored.key) as OwnedStore<State> | undefined;
  if (known) return known;
  claimEarlierEntry(stored.key);
  const store = ownedStore(begin, stored);
  stores.set(stored.key, store as OwnedStore<unknown>);
  return store;
}

/** Earlier versions had one entry for all. It belongs to the last one who has used them. */
function claimEarlierEntry(key: string) {
  const entry = readStored(key, (text) => text);
  if (entry === undefined) return;
  if (personAtStart) writeStored(`${key}:${personAtStart}`, entry);
  writeStored(key, null);
}

function createStoredPart<State>(
  begin: () => State,
  { key, check, form = (state) => state }: StoredPlace<State>,
  owner: Member,
) {
  const place = `${key}:${nameOfMember(owner)}`;
  const earlier = `${key}:${owner.personId}`;
  // What earlier versions have left was chosen for all of the person's organisations.
  const part = createStore(
    readStoredJson(place, check) ?? readStoredJson(earlier, check) ?? begin(),
  );
  let latest = form(part.get());
  let stored = true;
  part.subscribe(() => {
    const next = form(part.get());
    if (stored && dequal(next, latest)) return;
    latest = next;
    stored = writeStored(place, JSON.stringify(next));
  });
  return { ...part, isStored: () => stored };
}

/** The store of whoever works here now, of all those that `present` answers in time. */
function storeOfPresent<State, Part extends Store<State>>(
  present: () => Part,
): MembersStore<State, Part> {
  const get = () => present().get();

  function subscribe(listener: () => void) {
    let leave = present().subscribe(listener);
    const end = subscribeMember(() => {
      leave();
      leave = present().subscribe(listener);
      listener();
    });
    return () => {
      leave();
      end();
    };
  }

  return {
    get,
    set: (next) => present().set(next),
    subscribe,
    use: createStoreHook({ get, subscribe }),
    present,
  };
}

function ownedStore<State>(begin: () => State, stored?: StoredPlace<State>): OwnedStore<State> {
  const parts = new Map<string, OwnedPart<State>>();
  const passing = () => ({ ...createStore(begin()), isStored: () => false });
  const nobodys = inMemberScope(passing);

  return storeOfPresent(() => {
    const owner = currentMember();
    if (!owner) return nobodys();
    const name = nameOfMember(owner);
    const part = parts.get(name) ?? (stored ? createStoredPart(begin, stored, owner) : passing());
    parts.set(name, part);
    return part;
  });
}

/** State that ends with the scope: whoever comes back begins anew. */
export const createPassingStore = <State>(begin: () => State): MembersStore<State> =>
  storeOfPresent(inMemberScope(() => createStore(begin())));

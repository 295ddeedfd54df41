import { dequal } from "dequal";
import {
  hasRoom,
  readRecords,
  readStored,
  readStoredJson,
  writeRecord,
  writeStored,
} from "@/renderer/kit/storage";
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
  /** Whether the next start would find this record as it is now. */
  isStored(id: string): boolean;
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
  /** Undefined for what is not a state. */
  check(stored: unknown): State | undefined;
  /**
   * For a table of records: what is stored of each, and undefined for nothing. Each has an entry of its own,
   * so that a letter in one costs the same however many there are.
   */
  formOfEach?(record: State[keyof State]): unknown;
}

const stores = new Map<string, OwnedStore<unknown>>();

/**
 * State that belongs to one person in one organisation. Each of them begins with a state of their
 * own and finds it again, with a stored `place` also after a restart; nobody else does. While
 * nobody is signed in there is a state, too, which the next sign-in ends.
 */
export function createOwnedStore<State>(
  begin: () => State,
  place?: StoredPlace<State>,
): OwnedStore<State> {
  if (!place) return ownedStore(begin);
  // Two under one key would write over each other.
  const known = stores.get(place.key) as OwnedStore<State> | undefined;
  if (known) return known;
  claimEarlierEntry(place.key);
  const store = ownedStore(begin, place);
  stores.set(place.key, store as OwnedStore<unknown>);
  return store;
}

/** Earlier versions had one entry for all. It belongs to the last one who has used them. */
function claimEarlierEntry(key: string) {
  const entry = readStored(key, (text) => text);
  if (entry === undefined) return;
  if (personAtStart) writeStored(`${key}:${personAtStart}`, entry);
  writeStored(key, null);
}

const recordsKey = (key: string, owner: Member) => `${key}:${nameOfMember(owner)}/`;

/** Earlier versions had all records in one entry, some of them as a list without ids. */
const earlierTable = (stored: unknown) =>
  Array.isArray(stored)
    ? Object.fromEntries(stored.map((record) => [crypto.randomUUID(), record]))
    : (stored as object);

function readPlace<State>({ key, check, formOfEach }: StoredPlace<State>, owner: Member) {
  const records = formOfEach ? readRecords(recordsKey(key, owner)) : [];
  const table = Object.fromEntries(records.map(({ id, value }) => [id, value]));
  const read = (name: string) =>
    readStoredJson(`${key}:${name}`, (stored) =>
      check(formOfEach ? { ...table, ...earlierTable(stored) } : stored),
    );
  // What earlier versions have left was chosen for all of the person's organisations.
  return read(nameOfMember(owner)) ?? read(owner.personId) ?? (formOfEach && check(table));
}

function createPart<State>(
  begin: () => State,
  place: StoredPlace<State> | undefined,
  owner: Member,
): OwnedPart<State> {
  const part = createStore((place && readPlace(place, owner)) ?? begin());
  if (!place) return { ...part, isStored: () => false };
  const { key, formOfEach } = place;
  const name = `${key}:${nameOfMember(owner)}`;
  const prefix = recordsKey(key, owner);
  if (formOfEach) {
    // An empty entry says that the records of earlier versions are taken over.
    writeStored(name, "{}");
    keepRecords(part, prefix, formOfEach);
  } else keepWhole(part, name);
  return { ...part, isStored: (id) => hasRoom(prefix + id) };
}

// Both store at once, also what is typed: a page that is busy may be closed before it gets to do anything
// later.

function keepWhole<State>(part: Store<State>, key: string) {
  let latest = part.get();
  part.subscribe(() => {
    const next = part.get();
    if (dequal(next, latest)) return;
    latest = next;
    writeStored(key, JSON.stringify(next));
  });
}

function keepRecords<State>(
  part: Store<State>,
  prefix: string,
  formOfEach: (record: State[keyof State]) => unknown,
) {
  const stored = new Map(readRecords(prefix).map(({ id, json }) => [id, json]));
  let latest = {} as State;

  function store(id: string) {
    const record = latest[id as keyof State];
    const json = record === undefined ? undefined : JSON.stringify(formOfEach(record));
    if (json === stored.get(id)) return;
    if (json === undefined) {
      stored.delete(id);
      writeStored(prefix + id, null);
    } else {
      stored.set(id, json);
      writeRecord(prefix + id, json);
    }
  }

  function write() {
    const before = latest;
    latest = part.get();
    for (const id of stored.keys()) if (!(id in (latest as object))) store(id);
    for (const id in latest) if (latest[id] !== before[id]) store(id);
  }

  write();
  part.subscribe(write);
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

function ownedStore<State>(begin: () => State, place?: StoredPlace<State>): OwnedStore<State> {
  const parts = new Map<string, OwnedPart<State>>();
  const nobodys = inMemberScope(() => ({ ...createStore(begin()), isStored: () => false }));

  return storeOfPresent(() => {
    const owner = currentMember();
    if (!owner) return nobodys();
    const name = nameOfMember(owner);
    const part = parts.get(name) ?? createPart(begin, place, owner);
    parts.set(name, part);
    return part;
  });
}

/** State that ends with the scope: whoever comes back begins anew. */
export const createPassingStore = <State>(begin: () => State): MembersStore<State> =>
  storeOfPresent(inMemberScope(() => createStore(begin())));

// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";

const KEY = "zavik.desktop.words";
const linInQingyu = { personId: "lin", organizationId: "qingyu" };
const linInHarbor = { personId: "lin", organizationId: "harbor" };
const chenInQingyu = { personId: "chen", organizationId: "qingyu" };

const check = (value: unknown) => (Array.isArray(value) ? (value as string[]) : undefined);

/** The client starts, with this person's session from before. */
async function start(personId?: string) {
  vi.resetModules();
  const profile = { id: personId, email: "", organizations: [] };
  if (personId) localStorage.setItem("zavik.desktop.userProfile", JSON.stringify(profile));
  else localStorage.removeItem("zavik.desktop.userProfile");
  const { beginMemberScope } = await import("./memberScope");
  const { createOwnedStore } = await import("./ownedStore");
  const create = () => createOwnedStore<string[]>(() => [], { key: KEY, check });
  return { beginMemberScope, createOwnedStore, create, words: create() };
}

beforeEach(() => localStorage.clear());

test("each person finds what is theirs in each organisation, also after a restart", async () => {
  const first = await start();
  const seen: string[][] = [];
  first.words.subscribe(() => seen.push(first.words.get()));
  first.words.set(["nobody's"]);
  first.beginMemberScope(linInQingyu);
  first.words.set(["one"]);
  const lins = first.words.present();
  first.beginMemberScope(null);
  first.beginMemberScope(chenInQingyu);
  lins.set((words) => [...words, "late"]);
  first.words.set(["hers"]);
  first.beginMemberScope(linInHarbor);
  first.beginMemberScope(linInQingyu);
  expect(seen).toEqual([["nobody's"], [], ["one"], [], [], ["hers"], [], ["one", "late"]]);

  const second = await start("lin");
  expect(second.words.get()).toEqual([]);
  second.beginMemberScope(linInQingyu);
  expect(second.words.get()).toEqual(["one", "late"]);
  second.beginMemberScope(chenInQingyu);
  expect(second.words.get()).toEqual(["hers"]);
});

test("what earlier versions had for all goes to the last one who used them, or to nobody", async () => {
  localStorage.setItem(KEY, '["early"]');
  const known = await start("lin");
  known.beginMemberScope(chenInQingyu);
  expect(known.words.get()).toEqual([]);
  known.beginMemberScope(linInQingyu);
  known.words.set((words) => [...words, "new"]);
  known.beginMemberScope(linInHarbor);
  expect(known.words.get()).toEqual(["early"]);

  localStorage.setItem(KEY, '["whose?"]');
  const unknown = await start();
  unknown.beginMemberScope(chenInQingyu);
  expect(unknown.words.get()).toEqual([]);
  expect(localStorage.getItem(KEY)).toBeNull();
});

test("a damaged entry reads as none, and a key names one store", async () => {
  localStorage.setItem(`${KEY}:lin:qingyu`, "{");
  const { beginMemberScope, create, words } = await start();
  beginMemberScope(linInQingyu);
  expect(words.get()).toEqual([]);
  create().set(["shared"]);
  expect(words.get()).toEqual(["shared"]);
});

type Table = Readonly<Record<string, string>>;

/** The client starts, and each of its texts has an entry of its own. */
async function startWithTexts() {
  const { beginMemberScope, createOwnedStore } = await start("lin");
  const texts = createOwnedStore<Table>(() => ({}), {
    key: "zavik.desktop.texts",
    check: (value) => value as Table,
    formOfEach: (text) => text || undefined,
  });
  beginMemberScope(linInQingyu);
  const write = (id: string, text: string) => texts.set((all) => ({ ...all, [id]: text }));
  return { beginMemberScope, texts, write };
}

test("a change in one of many texts writes that one, and earlier versions' are taken over", async () => {
  localStorage.setItem("zavik.desktop.texts:lin", '{"b":"left"}');
  localStorage.setItem("zavik.desktop.texts:lin:qingyu", '{"a":"early","gone":""}');
  const before = await startWithTexts();
  expect(before.texts.get()).toEqual({ a: "early", gone: "" });
  const written = vi.spyOn(localStorage, "setItem");
  before.write("b", "new");
  before.write("c", "");
  expect(written.mock.calls.map(([key]) => key)).toEqual(["zavik.desktop.texts:lin:qingyu/b"]);
  vi.restoreAllMocks();
  before.texts.set(({ a: _, ...others }) => others);

  const now = await startWithTexts();
  expect(now.texts.get()).toEqual({ b: "new" });
  now.texts.set({});
  expect((await startWithTexts()).texts.get()).toEqual({});
  now.beginMemberScope(linInHarbor);
  expect(now.texts.get()).toEqual({ b: "left" });
});

test("where there is no more room, only what was left for months gives way to new words", async () => {
  const { setItem } = localStorage;
  vi.spyOn(localStorage, "setItem").mockImplementation((key, text) => {
    const others = Object.entries<string>(localStorage).filter(([other]) => other !== key);
    const length = others.reduce((sum, [, { length }]) => sum + length, text.length);
    if (length > 900) throw new DOMException("full", "QuotaExceededError");
    setItem.call(localStorage, key, text);
  });
  const { texts, write } = await startWithTexts();
  const { whenFull, writeStored } = await import("@/renderer/kit/storage");
  const onFull = vi.fn();
  whenFull(onFull);
  const long = "word".repeat(75);
  vi.useFakeTimers({ now: Date.now() - 100 * 24 * 3_600_000 });
  write("oldest", long);
  vi.advanceTimersByTime(1);
  write("old", long);
  vi.useRealTimers();
  const findStored = async () => Object.keys((await startWithTexts()).texts.get());

  write("far too long", long.repeat(4));
  expect(texts.present().isStored("far too long")).toBe(false);
  expect(await findStored()).toEqual(["oldest", "old"]);
  write("far too long", "");
  expect(texts.present().isStored("old")).toBe(true);
  onFull.mockClear();
  write("new", long);
  expect(onFull).toHaveBeenCalledOnce();
  write("newer", "words");
  expect(await findStored()).toEqual(["old", "new", "newer"]);
  write("old", "touched");
  write("second", long);
  write("refused", long);
  expect(await findStored()).toEqual(["new", "newer", "old", "second"]);
  write("new", "");
  expect(await findStored()).toEqual(["newer", "old", "second", "refused"]);
  writeStored("what is no record", long);
  expect(await findStored()).toEqual(["refused"]);
  writeStored("what is no record", null);
  expect((await findStored()).toSorted()).toEqual(["newer", "old", "refused", "second"]);

  // Of a text that has grown too long, the latest is what waits for room.
  write("second", long + long);
  writeStored("what is no record", long + long);
  writeStored("what is no record", null);
  write("refused", "");
  expect((await startWithTexts()).texts.get()).toMatchObject({ second: long + long });
  vi.restoreAllMocks();
});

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

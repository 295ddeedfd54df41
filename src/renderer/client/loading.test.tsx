// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { InSight } from "@/renderer/kit/inSight";
import { DesktopHttpError } from "./http";
import { createLoader } from "./loader";
import { useLoaded, useRenewed } from "./loading";
import { beginMemberScope } from "./session/memberScope";

interface Answer<Value> {
  promise: Promise<Value>;
  resolve(value: Value): void;
  reject(reason: Error): void;
}

/** An answer that the test gives when it wants to. */
function answerLater<Value>() {
  const answer = {} as Answer<Value>;
  answer.promise = new Promise((resolve, reject) => Object.assign(answer, { resolve, reject }));
  return answer;
}

interface Row {
  id: string;
  read: boolean;
}

const row = (id: string, read = false): Row => ({ id, read });
const read = (id: string) => (rows: Row[]) =>
  rows.map((each) => (each.id === id ? { ...each, read: true } : each));

/** Each step ends a load or a call that the steps before have begun. */
type Step =
  | "load"
  | "read a"
  | "read b"
  | { arrives: number; rows?: Row[] }
  | { a: "taken" | "refused" }
  | { b: "taken" | "refused" };

const unread = [row("a"), row("b")];
const aRead = [row("a", true), row("b")];
const bRead = [row("a"), row("b", true)];
const bothRead = [row("a", true), row("b", true)];

/** Plays the steps upon two unread rows, and tells what each of them shows. */
async function play(steps: Step[]) {
  const loader = createLoader<Row[]>();
  const loads: Answer<Row[]>[] = [];
  const calls = { a: answerLater<void>(), b: answerLater<void>() };
  const load = () => {
    const next = answerLater<Row[]>();
    loads.push(next);
    return next.promise;
  };
  const shown: string[] = [];
  await Promise.all([loader.load(load), loads[0]?.resolve(unread)]);
  for (const step of steps) {
    if (step === "load") void loader.load(load);
    else if (step === "read a" || step === "read b") {
      const id = step === "read a" ? "a" : "b";
      loader.change(read(id), () => calls[id].promise).catch(() => {});
    } else if ("arrives" in step) {
      if (step.rows) loads[step.arrives]?.resolve(step.rows);
      else loads[step.arrives]?.reject(new Error("no"));
    } else {
      const id = "a" in step ? "a" : "b";
      const outcome = "a" in step ? step.a : step.b;
      if (outcome === "taken") calls[id].resolve();
      else calls[id].reject(new Error("refused"));
    }
    await new Promise((resolve) => setTimeout(resolve));
    const rows = loader.get().value ?? [];
    shown.push(rows.flatMap(({ id, read }) => (read ? id : [])).join("") || "-");
  }
  return { shown: shown.join(" "), loads: loads.length, error: loader.get().error };
}

test.each<[string, Step[], string]>([
  ["a change shows at once and stays", ["read a", { a: "taken" }], "a a"],
  ["a refused change goes back", ["read a", { a: "refused" }], "a -"],
  [
    "of two at once, only the refused one goes back",
    ["read a", "read b", { a: "refused" }, { b: "taken" }],
    "a ab b b",
  ],
  [
    "a load that began before the change does not take it back",
    ["load", "read a", { a: "taken" }, { arrives: 1, rows: unread }],
    "- a a a",
  ],
  [
    "nor does one that began while it was sent",
    ["read a", "load", { arrives: 1, rows: unread }, { a: "taken" }],
    "a a a a",
  ],
  [
    "a load that began afterwards has the last word",
    ["read a", { a: "taken" }, "load", { arrives: 1, rows: unread }],
    "a a a -",
  ],
  [
    "a change that a load brings with it goes back with the next load",
    ["read a", "load", { arrives: 1, rows: aRead }, { a: "refused" }, { arrives: 2, rows: unread }],
    "a a a a -",
  ],
  [
    "only the latest load counts",
    ["load", "load", { arrives: 2, rows: bRead }, { arrives: 1, rows: bothRead }],
    "- - b b",
  ],
  [
    "a failed load leaves the rows and their changes",
    ["load", "read a", { a: "taken" }, { arrives: 1 }, "read b"],
    "- a a a ab",
  ],
])("%s", async (_case, steps, shown) => {
  expect((await play(steps)).shown).toBe(shown);
});

test("after a refusal the list is loaded anew, since the call may still have been carried out", async () => {
  const { loads } = await play(["read a", { a: "refused" }]);
  expect(loads).toBe(2);
});

let root: Root;
let view: ReturnType<typeof useLoaded<string>>;
const requests: { of: string; answer: Answer<string> }[] = [];

interface ScreenProps {
  item: string | null;
  query?: string;
  place?: string;
}

function Screen({ item, query, place }: ScreenProps) {
  const request = () => {
    const answer = answerLater<string>();
    requests.push({ of: `${item}?${query}`, answer });
    return answer.promise;
  };
  view = useRenewed(useLoaded(item, request, query, place));
  return null;
}

beforeEach(() => {
  root = createRoot(document.createElement("div"));
  requests.length = 0;
});

afterEach(() => act(async () => root.unmount()));

const draw = (item: string | null, query?: string) =>
  act(async () => root.render(<Screen item={item} query={query} />));

async function arrive(index: number) {
  await act(async () => requests[index]?.answer.resolve(requests[index].of));
}

test.each([
  ["a sick service", new DesktopHttpError(503, ""), 2],
  ["a cut connection, in other words", new Error("x", { cause: new Error("socket hang up") }), 2],
  ["a refusal", new DesktopHttpError(403, ""), 1],
])("after %s the list is loaded anew only if that may help", async (_case, error, times) => {
  let loads = 0;
  await createLoader().load(async () => {
    loads += 1;
    throw error;
  });
  window.dispatchEvent(new Event("online"));
  expect(loads).toBe(times);
});

test("news leave a load that runs alone, unless it hangs", async () => {
  const loader = createLoader();
  const ask = vi.fn(() => new Promise(() => {}));
  loader.renew();
  void loader.load(ask);
  loader.renew();
  expect(ask).toHaveBeenCalledTimes(1);
  const now = performance.now();
  const clock = vi.spyOn(performance, "now").mockReturnValue(now + 31_000);
  loader.renew();
  clock.mockRestore();
  expect(ask).toHaveBeenCalledTimes(2);
});

test("another query keeps the old answer until its own comes, another item begins anew", async () => {
  await draw(null);
  expect([view.loading, requests.length]).toEqual([false, 0]);
  await draw("docs", "a");
  expect(view.loading).toBe(true);
  await arrive(0);
  await draw("docs", "ab");
  await draw("docs", "abc");
  expect(view).toMatchObject({ value: "docs?a", loading: true, outdated: true });
  await arrive(2);
  await arrive(1);
  expect(view).toMatchObject({ value: "docs?abc", loading: false, outdated: false });

  await draw("feed", "abc");
  expect(view).toMatchObject({ value: undefined, loading: true });
});

test("a place shows at once what was there when its user left it, and nobody else", async () => {
  const open = (query: string) =>
    act(async () => root.render(<Screen key={query} item="docs" query={query} place={query} />));
  await open("a");
  await arrive(0);
  await open("b");
  expect(view).toMatchObject({ value: undefined, loading: true });
  await open("a");
  expect(view).toMatchObject({ value: "docs?a", loading: true });
  await act(async () => view.put((value) => `${value}, changed`));
  await act(async () => requests[2]?.answer.reject(new DesktopHttpError(503, "")));
  await open("b");
  await open("a");
  expect(view.value).toBe("docs?a, changed");
  await arrive(4);
  expect(view).toMatchObject({ value: "docs?a", loading: false, outdated: false });

  await act(async () => beginMemberScope({ personId: "zhouyi", organizationId: "qingyu" }));
  await open("b");
  await open("a");
  expect(view.value).toBeUndefined();
});

test("nobody comes back to what the service has refused them since", async () => {
  const open = (key: string) =>
    act(async () => root.render(<Screen key={key} item="docs" place="docs" />));
  await open("first");
  await arrive(0);
  await open("second");
  expect(view.value).toBeDefined();
  await act(async () => requests[1]?.answer.reject(new DesktopHttpError(403, "")));
  await open("third");
  expect(view.value).toBeUndefined();
});

test("what the user comes back to is loaded anew, once, and nothing that is out of sight", async () => {
  const show = (inSight: boolean) =>
    act(async () =>
      root.render(
        <InSight value={inSight}>
          <Screen item="runs" />
        </InSight>,
      ),
    );
  const focus = () => act(async () => void window.dispatchEvent(new Event("focus")));
  await show(true);
  await focus();
  expect(requests).toHaveLength(1);
  await arrive(0);
  await focus();
  await arrive(1);
  expect(requests).toHaveLength(2);
  await act(async () => void document.dispatchEvent(new Event("visibilitychange")));
  await arrive(2);
  expect(requests).toHaveLength(3);
  await show(false);
  await focus();
  expect(requests).toHaveLength(3);
  await show(true);
  expect(requests).toHaveLength(4);
  await act(async () => requests[3]?.answer.reject(new Error("no")));
  expect(view).toMatchObject({ value: "runs?undefined", loading: false });
});

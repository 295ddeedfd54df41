// @vitest-environment happy-dom
import { act, type ReactNode } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { useLostFocus } from "@/renderer/kit/lostFocus";
import { LoadedContent } from "./LoadedContent";
import type { Loaded } from "./loader";

function Page({ children }: { children: ReactNode }) {
  useLostFocus();
  return <LocaleProvider>{children}</LocaleProvider>;
}

const page = document.body.appendChild(document.createElement("div"));
let root: Root;

beforeEach(() => {
  root = createRoot(page);
});

afterEach(() => act(async () => root.unmount()));

async function show(state: Partial<Loaded<string[]>>) {
  const { value } = state;
  const of = {
    value: undefined,
    error: undefined,
    loading: false,
    outdated: false,
    ...state,
    reload() {},
  };
  await act(async () =>
    root.render(
      <Page>
        <LoadedContent of={of} empty={value?.length === 0 && "空"}>
          {value?.map((name) => (
            <button key={name} type="button">
              {name}
            </button>
          ))}
        </LoadedContent>
      </Page>,
    ),
  );
  return page.textContent;
}

const failed = { error: new Error("失败") };

test("it says how a load stands, and that there is nothing only when that is known", async () => {
  const stages: Partial<Loaded<string[]>>[] = [
    { loading: true },
    { ...failed },
    { ...failed, value: ["甲"] },
    { ...failed, value: [] },
    { value: [], loading: true, outdated: true },
    { value: [], loading: true },
    { value: ["甲"], loading: true, outdated: true },
  ];
  const shown = [];
  for (const stage of stages) shown.push(await show(stage));
  expect(shown).toEqual(["加载中…", "失败刷新", "失败刷新甲", "失败刷新", "加载中…", "空", "甲"]);
});

test("whoever has pressed the retry goes on in what it has brought", async () => {
  await show(failed);
  page.querySelector("button")?.focus();
  await show({ ...failed, loading: true });
  expect(document.activeElement?.textContent).toBe("刷新");
  await show({ value: ["甲", "乙"] });
  await expect.poll(() => document.activeElement?.textContent).toBe("甲");
});

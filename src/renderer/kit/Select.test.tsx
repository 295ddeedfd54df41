// @vitest-environment happy-dom
import type { ReactElement } from "react";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "./Select";

const page = document.createElement("div");
let root: ReturnType<typeof createRoot>;

beforeEach(() => {
  root = createRoot(page);
});
afterEach(() => act(() => root.unmount()));

async function shown(select: ReactElement) {
  await act(() => root.render(select));
  return page.querySelector("button")?.textContent;
}

const parts = (label: (n: number) => string) => (
  <>
    <SelectTrigger>
      <SelectValue />
    </SelectTrigger>
    <SelectContent>
      {[1, 2].map((n) => (
        <SelectItem key={n} value={n}>
          {label(n)}
        </SelectItem>
      ))}
    </SelectContent>
  </>
);

test("the closed select shows the chosen item's label, in the language of the moment", async () => {
  expect(await shown(<Select value={2}>{parts((n) => `第 ${n} 项`)}</Select>)).toBe("第 2 项");
  expect(await shown(<Select value={2}>{parts((n) => `Item ${n}`)}</Select>)).toBe("Item 2");
});

test("the caller's labels come first", async () => {
  const items = { 1: "one", 2: "two" };
  const select = (
    <Select value={2} items={items}>
      {parts((n) => `Item ${n}`)}
    </Select>
  );
  expect(await shown(select)).toBe("two");
});

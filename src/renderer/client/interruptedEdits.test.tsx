// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { beforeEach, expect, test, vi } from "vitest";
import { toasts } from "@/renderer/kit/toast";
import { installTestHost } from "../../../dev/testing/host";
import { useDraft } from "./draft";

const host = installTestHost();
Object.assign(host.api, { setUnsavedText() {} });
vi.spyOn(console, "info").mockImplementation(() => {});

interface Page {
  title: string;
  body: string;
}

const page = { title: "周会", body: "一。\n\n二。" };

let form: ReturnType<typeof useDraft<Page>>;

function Form({ record }: { record: Page }) {
  form = useDraft("page", record);
  return null;
}

/** Draws the form of a page as it is by now. One that has crashed before has not left the screen. */
async function open(record: Page) {
  const root = createRoot(document.createElement("div"));
  await act(() => root.render(<Form record={record} />));
  return {
    value: () => form.value,
    isChanged: () => form.isChanged,
    type: (fields: Partial<Page>) => act(() => form.change(fields)),
    leave: () => act(() => root.unmount()),
  };
}

beforeEach(async () => {
  toasts.set([]);
  await host.signIn("linyue");
});

test("what was typed before a crash is still being typed, by its writer alone, until it is let go", async () => {
  const before = await open(page);
  await before.type({ body: "一，我的。\n\n二。" });
  // Nobody is asked before the computer shuts down.
  window.dispatchEvent(new Event("pagehide"));
  const again = await open(page);
  expect(again.value()).toEqual({ title: "周会", body: "一，我的。\n\n二。" });
  await host.signIn("suqing");
  const theirs = await open(page);
  expect(theirs.isChanged()).toBe(false);
  await theirs.leave();
  await host.signIn("linyue");
  const last = await open(page);
  expect(last.isChanged()).toBe(true);
  await last.leave();
  expect((await open(page)).isChanged()).toBe(false);
});

test.each([
  ["another passage", "一。\n\n二，别人的。", 0],
  ["the same passage", "一，别人的。\n\n二。", 1],
])("whoever goes on after others have changed %s hears of it", async (_, body, notices) => {
  const before = await open(page);
  await before.type({ body: "一，我的。\n\n二。" });
  const again = await open({ ...page, body });
  expect(toasts.get()).toHaveLength(notices);
  await again.leave();
  await before.leave();
});

test("a save that nobody has answered before a crash counts as no change of others after it", async () => {
  const before = await open(page);
  await before.type({ body: "一。\n\n二。\n\n三" });
  let stored = page;
  await act(async () => {
    const lost = form.save(async (mine) => {
      stored = mine(stored);
      throw new Error("No answer");
    });
    await expect(lost).rejects.toThrow("No answer");
  });
  await before.type({ body: "一。\n\n二。\n\n三，四。" });
  const again = await open(stored);
  expect(toasts.get()).toEqual([]);
  await act(() => form.save(async (mine) => mine(stored)));
  expect(again.value().body).toBe("一。\n\n二。\n\n三，四。");
  await again.leave();
  await before.leave();
});

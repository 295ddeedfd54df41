// @vitest-environment happy-dom
import { act, useState } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { KeyBarrier, useKeyLayer } from "./keys";

let taken: string[] = [];
let close: (name: string) => void;

function Layer({ name, keys }: { name: string; keys: string[] }) {
  useKeyLayer((event) => {
    if (!keys.includes(event.key)) return false;
    taken.push(`${name} ${event.key}`);
    return true;
  });
  return null;
}

function Screen() {
  const [open, setOpen] = useState(["approval", "dialog", "lightbox"]);
  close = (name) => setOpen((names) => names.filter((other) => other !== name));
  return (
    <>
      {open.includes("approval") && <Layer name="approval" keys={["Escape", "Enter"]} />}
      {open.includes("dialog") && <KeyBarrier />}
      {open.includes("lightbox") && <Layer name="lightbox" keys={["Escape"]} />}
    </>
  );
}

const root = () => createRoot(document.createElement("div"));
let mounted: ReturnType<typeof root>;

beforeEach(async () => {
  taken = [];
  mounted = root();
  await act(() => mounted.render(<Screen />));
});

afterEach(() => act(() => mounted.unmount()));

function press(key: string, init: KeyboardEventInit = {}) {
  const event = new KeyboardEvent("keydown", { key, cancelable: true, bubbles: true, ...init });
  document.body.dispatchEvent(event);
  return event.defaultPrevented;
}

test("the top layer takes a key first, and a popup keeps it from what lies below", async () => {
  expect(press("Escape")).toBe(true);
  expect(press("Enter")).toBe(false);
  await act(() => close("lightbox"));
  expect(press("Escape")).toBe(false);
  await act(() => close("dialog"));
  press("Escape");
  press("Enter");
  expect(taken).toEqual(["lightbox Escape", "approval Escape", "approval Enter"]);
});

test("held keys and keys of an input method do nothing", () => {
  press("Escape", { repeat: true });
  press("Escape", { isComposing: true });
  press("Escape", { keyCode: 229 } as KeyboardEventInit);
  expect(taken).toEqual([]);
});

// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { useLostFocus } from "./lostFocus";

function Page({ screen }: { screen: "form" | "loading" | "list" }) {
  useLostFocus();
  return (
    <>
      <button type="button">bell</button>
      <main tabIndex={-1}>
        {screen === "form" && <input />}
        {screen === "list" && <button type="button">first</button>}
      </main>
    </>
  );
}

test.each([
  ["list", "first"],
  ["loading", "main"],
] as const)(
  "from a screen that goes, the focus goes into the %s that comes",
  async (next, place) => {
    const container = document.body.appendChild(document.createElement("div"));
    const root = createRoot(container);
    await act(async () => root.render(<Page screen="form" />));
    container.querySelector("input")?.focus();
    await act(async () => root.render(<Page screen={next} />));
    const focused = () => document.activeElement?.textContent || document.activeElement?.localName;
    await expect.poll(focused).toBe(place);
    await act(async () => root.unmount());
    container.remove();
  },
);

// @vitest-environment happy-dom
import { act } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { useLostFocus } from "./lostFocus";

function Page({ screen }: { screen: "form" | "emptied form" | "loading" | "list" }) {
  useLostFocus();
  return (
    <>
      <button type="button">bell</button>
      <main tabIndex={-1}>
        {screen.endsWith("form") && <form>{screen === "form" && <input />}</form>}
        {screen === "list" && <button type="button">first</button>}
      </main>
    </>
  );
}

test.each([
  [["list"], "first"],
  [["loading"], "main"],
  [["emptied form", "list"], "first"],
] as const)(
  "from a screen that goes, the focus goes into what comes: %s",
  async (screens, place) => {
    const container = document.body.appendChild(document.createElement("div"));
    const root = createRoot(container);
    await act(async () => root.render(<Page screen="form" />));
    container.querySelector("input")?.focus();
    await act(async () => {
      for (const screen of screens) flushSync(() => root.render(<Page screen={screen} />));
    });
    const focused = () => document.activeElement?.textContent || document.activeElement?.localName;
    await expect.poll(focused).toBe(place);
    await act(async () => root.unmount());
    container.remove();
  },
);

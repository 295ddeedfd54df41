// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { Button } from "./Button";

test("a disabled button has the focus only if it had it before, or while it works", async () => {
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  const draw = (disabled: boolean, busy = false) =>
    act(async () => root.render(<Button disabled={disabled} busy={busy} />));
  await draw(false);
  const button = container.querySelector("button") as HTMLButtonElement;
  await act(async () => button.focus());
  await draw(true);
  expect([button.disabled, button.getAttribute("aria-disabled")]).toEqual([false, "true"]);
  await act(async () => button.blur());
  expect(button.disabled).toBe(true);
  await draw(false, true);
  await act(async () => button.focus());
  expect(document.activeElement).toBe(button);
  await act(async () => root.unmount());
  container.remove();
});

// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { Button } from "./Button";

test("a button that is disabled can have the focus only as long as it has it already", async () => {
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  const draw = (disabled: boolean) => act(async () => root.render(<Button disabled={disabled} />));
  await draw(false);
  const button = container.querySelector("button") as HTMLButtonElement;
  await act(async () => button.focus());
  await draw(true);
  expect([button.disabled, button.getAttribute("aria-disabled")]).toEqual([false, "true"]);
  await act(async () => button.blur());
  expect(button.disabled).toBe(true);
  await act(async () => root.unmount());
  container.remove();
});

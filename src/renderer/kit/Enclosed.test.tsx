// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { Dialog, DialogContent, DialogTitle } from "./Dialog";

test("what happens in a dialog reaches neither the card nor the form that it was opened from", async () => {
  const around = vi.fn();
  const inside = vi.fn((event) => event.preventDefault());
  const close = vi.fn();
  const root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(() =>
    root.render(
      <form onSubmit={around}>
        <article onClick={around} onKeyDown={around}>
          <Dialog open onOpenChange={close}>
            <DialogContent>
              <DialogTitle>New name</DialogTitle>
              <form onSubmit={inside}>
                <input />
                <button type="submit">Save</button>
              </form>
            </DialogContent>
          </Dialog>
        </article>
      </form>,
    ),
  );
  const field = document.querySelector<HTMLInputElement>("[role=dialog] input");
  const press = (key: string) =>
    act(() => field?.dispatchEvent(new KeyboardEvent("keydown", { key, bubbles: true })));

  await press("Enter");
  await act(() => document.querySelector<HTMLElement>("[type=submit]")?.click());
  expect(inside).toHaveBeenCalledTimes(1);
  expect(close).not.toHaveBeenCalled();
  await press("Escape");
  expect(close).toHaveBeenCalledTimes(1);
  expect(around).not.toHaveBeenCalled();
  await act(() => root.unmount());
});

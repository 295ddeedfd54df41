// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { QuestionDialog } from "./QuestionDialog";
import { alert, ask, confirm, withdrawQuestions } from "./questions";

let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(() => root.render(<QuestionDialog confirmLabel="OK" cancelLabel="Cancel" />));
});
afterEach(() => act(() => root.unmount()));

function press(label: string) {
  const buttons = [...document.querySelectorAll<HTMLElement>("[role=alertdialog] button")];
  return act(async () => buttons.find((button) => button.textContent === label)?.click());
}

function pressEscape() {
  const event = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true });
  return act(async () => document.activeElement?.dispatchEvent(event));
}

/** Puts a question to the user, lets them act and gives what the asker gets. */
async function outcome(put: () => Promise<unknown>, react: () => Promise<unknown>) {
  let answer: Promise<unknown> | undefined;
  await act(async () => {
    answer = put();
  });
  await react();
  return answer;
}

test("a question is answered by its buttons, and Escape declines it", async () => {
  const remove = () => confirm("Delete the draft?", { destructive: true });
  expect(await outcome(remove, () => press("OK"))).toBe(true);
  expect(await outcome(remove, () => press("Cancel"))).toBe(false);
  expect(await outcome(remove, pressEscape)).toBe(false);
  expect(await outcome(remove, () => act(async () => withdrawQuestions()))).toBe(false);
  expect(document.querySelector("[role=alertdialog]")).toBe(null);

  const askAddress = () => ask("URL", "https://");
  expect(await outcome(askAddress, () => press("OK"))).toBe("https://");
  expect(await outcome(askAddress, pressEscape)).toBe(null);
});

test("a second question waits for the first", async () => {
  const headline = () => document.querySelector("[role=alertdialog] h2")?.textContent;
  const second = await outcome(
    async () => {
      void alert("Saved.");
      return confirm("Go on?");
    },
    async () => {
      expect(headline()).toBe("Saved.");
      await press("OK");
      expect(headline()).toBe("Go on?");
      await press("OK");
    },
  );
  expect(second).toBe(true);
});

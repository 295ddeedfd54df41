// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test } from "vitest";
import { SpokenStatus } from "./Status";
import { say } from "./spoken";

afterEach(() => {
  delete document.ariaNotify;
});

function listen() {
  const told: string[] = [];
  document.ariaNotify = (text, { priority }) => void told.push(`${priority}: ${text}`);
  return told;
}

const heard = () => document.querySelector("body > [aria-live]")?.textContent;

test("what is said at once is told in one go, each thing once, and nothing that has gone", async () => {
  const told = listen();
  say("An agent asks", { isUrgent: true });
  say("An agent asks");
  say("Library", { isTitle: true });
  const takeBack = say("Thinking…");
  takeBack();
  await expect.poll(() => told).toEqual(["high: Library\nAn agent asks"]);
  say("Library");
  await expect.poll(() => told.slice(1)).toEqual(["normal: Library"]);
});

test("a status is said when it comes and when its words change, not whenever it is drawn", async () => {
  const told = listen();
  const root = createRoot(document.createElement("div"));
  for (const words of ["", "Offline", "Offline", "Saved here"]) {
    await act(async () => root.render(<SpokenStatus>{words}</SpokenStatus>));
    await new Promise((resolve) => setTimeout(resolve, 150));
  }
  expect(told).toEqual(["normal: Offline", "normal: Saved here"]);
  await act(async () => root.unmount());
});

test("without `ariaNotify` a region speaks that was empty before, also the same words again", async () => {
  for (let time = 0; time < 2; time += 1) {
    say("Not sent");
    expect(heard()).toBe("");
    await expect.poll(heard).toBe("Not sent");
  }
});

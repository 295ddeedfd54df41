// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { tellCutTexts } from "./cutTexts";

test("a text without room for its end tells all of it to the pointer", () => {
  tellCutTexts();
  document.body.innerHTML =
    '<b class="truncate">long</b><a title="where it leads"><b class="truncate">named</b></a>';
  const [long, named] = document.querySelectorAll<HTMLElement>("b");
  const titleAt = (text: HTMLElement | undefined, scrollWidth: number) => {
    Object.defineProperty(text, "scrollWidth", { value: scrollWidth, configurable: true });
    text?.dispatchEvent(new Event("pointerover", { bubbles: true }));
    return text?.title;
  };
  expect(titleAt(long, 900)).toBe("long");
  expect(titleAt(long, 0)).toBe("");
  expect(titleAt(named, 900)).toBe("");
});

// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { useKeyLayer } from "../keys";
import { MarkdownImageLightboxProvider } from "./gallery";
import { MarkdownImage } from "./MarkdownImage";
import { pictureFileName } from "./savePicture";
import {
  applyLightboxWheelDelta,
  computeLightboxBaseWidth,
  nextLightboxScale,
  toggleLightboxScale,
} from "./zoom";

const below: string[] = [];

function Screen({ names, sourceKey = "a" }: { names: string[]; sourceKey?: string }) {
  useKeyLayer((event) => {
    below.push(event.key);
    return true;
  });
  return (
    <LocaleProvider>
      <MarkdownImageLightboxProvider sourceKey={sourceKey}>
        {names.map((name) => (
          <MarkdownImage key={name} src={`data:image/png,${name}`} alt={name} />
        ))}
      </MarkdownImageLightboxProvider>
    </LocaleProvider>
  );
}

let root: ReturnType<typeof createRoot>;

beforeEach(async () => {
  below.length = 0;
  root = createRoot(document.body.appendChild(document.createElement("div")));
  await act(() => root.render(<Screen names={["one", "two", "three"]} />));
});
afterEach(() => act(() => root.unmount()));

const thumbnail = (name: string) =>
  document.querySelector<HTMLElement>(`button:has([alt=${name}])`);
const shown = () => document.querySelector("[role=dialog]")?.getAttribute("aria-label");
const position = () => document.querySelector("[role=dialog] header p")?.textContent;

async function press(...keys: string[]) {
  for (const key of keys) {
    const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true });
    await act(async () => document.activeElement?.dispatchEvent(event));
  }
}

async function open(name: string) {
  thumbnail(name)?.focus();
  await act(async () => thumbnail(name)?.click());
}

test("keys page through the pictures and close the viewer alone", async () => {
  await open("two");
  expect([shown(), position()]).toEqual(["two", expect.stringContaining("2 / 3")]);
  await press("ArrowRight", "ArrowRight");
  expect(shown()).toBe("three");
  await press("ArrowLeft", "ArrowLeft", "ArrowLeft");
  expect(shown()).toBe("one");

  await press("Escape");
  expect(shown()).toBeUndefined();
  expect(document.activeElement).toBe(thumbnail("two"));
  expect(below).toEqual([]);
  await press("Escape");
  expect(below).toEqual(["Escape"]);
});

test("the viewer closes with its picture and with the text that it belongs to", async () => {
  await open("two");
  await act(() => root.render(<Screen names={["one", "three"]} />));
  expect(shown()).toBeUndefined();

  await open("three");
  expect(position()).toContain("2 / 2");
  await act(() => root.render(<Screen names={["one", "three"]} sourceKey="b" />));
  expect(shown()).toBeUndefined();
  await open("three");
  expect(shown()).toBe("three");
});

test("a picture is fitted to the window, and a long one to its width", () => {
  const viewport = { width: 1136, height: 724 };
  const widthOf = (width: number, height: number) =>
    Math.round(computeLightboxBaseWidth({ width, height }, viewport));
  expect(widthOf(3000, 2000)).toBe(1086);
  expect(widthOf(500, 300)).toBe(500);
  expect(widthOf(800, 4000)).toBe(800);
  expect(widthOf(2000, 9000)).toBe(1136);
});

test("zoom goes in steps, by the wheel and to the picture's own size, from 1 to 4", () => {
  expect([nextLightboxScale(1, 1), nextLightboxScale(3.8, 1)]).toEqual([1.35, 4]);
  expect(nextLightboxScale(1.2, -1)).toBe(1);
  expect(applyLightboxWheelDelta(2, 100)).toBeCloseTo(1.605, 3);
  expect(applyLightboxWheelDelta(1, 100)).toBe(1);
  expect(toggleLightboxScale(1, 3000, 1000)).toBe(3);
  expect(toggleLightboxScale(1, 500, 500)).toBe(2);
  expect(toggleLightboxScale(1.5, 3000, 1000)).toBe(1);
});

test.each([
  ["  ", "图片"],
  ['a/b:  "c"?', "a-b- -c--"],
  ["tray 1.5.PNG", "tray 1.5"],
  ["😀".repeat(70), "😀".repeat(64)],
])("a picture called %o is saved as %o", (title, name) => {
  expect(pictureFileName(title)).toBe(name);
});

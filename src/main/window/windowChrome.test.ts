import { EventEmitter } from "node:events";
import type { BrowserWindow } from "electron";
import { afterEach, expect, test, vi } from "vitest";
import { installWindowZoomChrome, setWindowAppearance } from "./windowChrome";

afterEach(() => vi.unstubAllGlobals());

/** As much of a window as its chrome touches; Chromium's zoom factor is 1.2 to the level. */
function openWindow(platform: NodeJS.Platform) {
  vi.stubGlobal("process", { ...process, platform });
  let level = 0;
  const webContents = Object.assign(new EventEmitter(), {
    getZoomLevel: () => level,
    setZoomLevel: (next: number) => {
      level = next;
    },
    getZoomFactor: () => 1.2 ** level,
    executeJavaScript: vi.fn(async () => {}),
  });
  const window = {
    webContents,
    isDestroyed: () => false,
    setWindowButtonPosition: vi.fn(),
    setTitleBarOverlay: vi.fn(),
    setBackgroundColor: vi.fn(),
  };
  installWindowZoomChrome(window as unknown as BrowserWindow);
  const press = (code: string, modifiers = {}) => {
    const preventDefault = vi.fn();
    const key = { type: "keyDown", code, control: true, meta: false, alt: false, shift: false };
    webContents.emit("before-input-event", { preventDefault }, { ...key, ...modifiers });
    return preventDefault.mock.calls.length === 1;
  };
  return { window, press, level: () => level };
}

test("zoom keys move in steps between their limits, and others reach the page", () => {
  const { press, level } = openWindow("linux");
  for (let i = 0; i < 5; i++) press("Equal", { shift: true });
  expect(level()).toBe(2.5);
  for (let i = 0; i < 8; i++) press("NumpadAdd", { control: false, meta: true });
  expect(level()).toBe(5);
  for (let i = 0; i < 20; i++) press("Minus");
  expect(level()).toBe(-3);

  const ignored = [
    press("Digit0", { shift: true }),
    press("Minus", { alt: true }),
    press("Equal", { control: false }),
    press("Equal", { type: "keyUp" }),
    press("KeyA"),
  ];
  expect(ignored).toEqual([false, false, false, false, false]);
  expect(press("Digit0")).toBe(true);
  expect(level()).toBe(0);
});

test("the system's buttons keep their place in the zoomed page and follow its theme", () => {
  const mac = openWindow("darwin");
  mac.press("Equal");
  mac.press("Equal");
  expect(mac.window.setWindowButtonPosition).toHaveBeenLastCalledWith({ x: 19, y: 14 });
  expect(mac.window.webContents.executeJavaScript).toHaveBeenLastCalledWith(
    'document.documentElement.style.setProperty("--shell-zoom-factor", "1.2")',
  );

  const windows = openWindow("win32");
  windows.press("Minus");
  setWindowAppearance("dark", windows.window as unknown as BrowserWindow);
  setWindowAppearance("blue", windows.window as unknown as BrowserWindow);
  expect(windows.window.setTitleBarOverlay).toHaveBeenLastCalledWith({
    color: "#00000000",
    symbolColor: "#a1a1aa",
    height: 37,
  });
  expect(windows.window.setBackgroundColor).toHaveBeenLastCalledWith("#232228");
});

import { EventEmitter } from "node:events";
import { app, autoUpdater } from "electron";
import { beforeEach, expect, test, vi } from "vitest";

vi.mock("electron", async () => {
  const { EventEmitter } = await import("node:events");
  return { app: new EventEmitter(), autoUpdater: new EventEmitter() };
});

beforeEach(() => {
  vi.resetModules();
  app.removeAllListeners();
});

const duties = { steps: vi.fn(), hold: vi.fn(), closeOthers: () => null };

const page = new EventEmitter();
const window = Object.assign(new EventEmitter(), { webContents: page });

test.each([
  ["a quit", () => app.emit("before-quit")],
  ["an update", () => autoUpdater.emit("before-quit-for-update")],
  ["the end of a Windows session", () => window.emit("session-end")],
])("the last steps run once when %s begins", async (_name, begin) => {
  const { beforeQuit, isQuitting } = await import("./quit");
  const steps = vi.fn(() => expect(isQuitting()).toBe(true));
  beforeQuit({ ...duties, steps });
  app.emit("browser-window-created", {}, window);
  expect(isQuitting()).toBe(false);

  begin();
  app.emit("before-quit");
  expect(steps).toHaveBeenCalledTimes(1);
});

test("a quit waits while there is unsaved text, and an update's does not", async () => {
  const { beforeQuit, isQuitting, setUnsavedText } = await import("./quit");
  const steps = vi.fn();
  const hold = vi.fn();
  beforeQuit({ ...duties, steps, hold });
  const quit = () => {
    const event = { preventDefault: vi.fn() };
    app.emit("before-quit", event);
    return event.preventDefault.mock.calls.length === 0;
  };

  setUnsavedText(true);
  expect(quit()).toBe(false);
  expect(hold).toHaveBeenCalledTimes(1);
  expect(isQuitting()).toBe(false);
  expect(steps).not.toHaveBeenCalled();

  autoUpdater.emit("before-quit-for-update");
  expect(quit()).toBe(true);
  expect(hold).toHaveBeenCalledTimes(1);
  expect(steps).toHaveBeenCalledTimes(1);
});

test("a quit waits for the other windows, and ends when one of them stays", async () => {
  const { beforeQuit } = await import("./quit");
  const steps = vi.fn();
  const answers = [Promise.resolve(false), Promise.resolve(true), null];
  app.quit = vi.fn(() => app.emit("before-quit", { preventDefault: vi.fn() }));
  beforeQuit({ ...duties, steps, closeOthers: () => answers.shift() ?? null });
  app.quit();
  await Promise.resolve();
  expect([steps.mock.calls.length, answers.length]).toEqual([0, 2]);
  app.quit();
  await vi.waitFor(() => expect(steps).toHaveBeenCalledTimes(1));
});

test("a quit that a page refuses is over, and the next one begins anew", async () => {
  const { beforeQuit, isQuitting } = await import("./quit");
  const steps = vi.fn();
  beforeQuit({ ...duties, steps });
  app.emit("browser-window-created", {}, window);

  app.emit("before-quit");
  page.emit("will-prevent-unload", { defaultPrevented: true });
  await Promise.resolve();
  expect(isQuitting()).toBe(true);
  page.emit("will-prevent-unload", { defaultPrevented: false });
  await Promise.resolve();
  expect(isQuitting()).toBe(false);

  app.emit("before-quit");
  expect(steps).toHaveBeenCalledTimes(2);
});

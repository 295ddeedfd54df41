import { ipcMain } from "electron";
import { expect, test, vi } from "vitest";
import { operations } from "@/bridge/contract";
import { handle, listen } from "./bridge";
import { clientPageUrl } from "./window/clientPage";

const page = vi.hoisted(() => ({}));
vi.mock("./window/mainWindow", () => ({ getMainWindow: () => ({ webContents: page }) }));
vi.mock("@electron-toolkit/utils", () => ({ is: { dev: false } }));
vi.mock("electron", () => ({ ipcMain: { handle: vi.fn(), on: vi.fn() } }));

const ownFrame = { url: `${clientPageUrl}#/feed/abc`, parent: null };

test("only the main window's own page is answered and heard", async () => {
  const hear = vi.fn();
  handle(operations.secureStore.get, (key) => `value of ${key}`);
  listen(operations.setWindowAppearance, hear);
  const answer = vi.mocked(ipcMain.handle).mock.lastCall?.[1];
  const receive = vi.mocked(ipcMain.on).mock.lastCall?.[1];

  const strangers = [
    { sender: {}, senderFrame: ownFrame },
    { sender: page, senderFrame: null },
    { sender: page, senderFrame: { ...ownFrame, parent: ownFrame } },
    { sender: page, senderFrame: { url: "https://zavik.example/index.html", parent: null } },
    { sender: page, senderFrame: { url: `${clientPageUrl}/../other.html`, parent: null } },
  ];
  for (const stranger of strangers) {
    await expect(answer?.(stranger as never, "key")).rejects.toThrow("own page");
    receive?.(stranger as never, "dark");
  }
  expect(hear).not.toHaveBeenCalled();

  const own = { sender: page, senderFrame: ownFrame } as never;
  expect(await answer?.(own, "key")).toBe("value of key");
  receive?.(own, "dark");
  expect(hear).toHaveBeenCalledExactlyOnceWith("dark");
});

test.each([new TypeError("no such thing"), "no such thing"])(
  "whatever a handler throws reaches the page as an Error with its text",
  async (thrown) => {
    handle(operations.quit, () => {
      throw thrown;
    });
    const answer = vi.mocked(ipcMain.handle).mock.lastCall?.[1];
    const failure = await answer?.({ sender: page, senderFrame: ownFrame } as never).catch(String);
    expect(failure).toBe("Error: no such thing");
  },
);

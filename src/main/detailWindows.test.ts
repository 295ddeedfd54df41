import { session } from "electron";
import { expect, test, vi } from "vitest";

const mainPage = vi.hoisted(() => ({ getURL: () => "file:///client/index.html" }));
vi.mock("./mainWindow", () => ({ getMainWindow: () => ({ webContents: mainPage }) }));
vi.mock("electron", () => ({
  session: {
    defaultSession: { setPermissionRequestHandler: vi.fn(), setPermissionCheckHandler: vi.fn() },
  },
}));
vi.stubEnv("VITE_SERVICE_DOMAIN", "zavik.example");
const { isAllowedDetailUrl } = await import("./detailWindows");
const { limitPermissions } = await import("./pagePermissions");

test.each([
  ["https://zavik.example/docs/1", true],
  ["https://ann:secret@www.zavik.example", true],
  ["http://localhost:3000/docs/1", true],
  ["http://127.0.0.1", true],
  ["http://files.localhost", false],
  ["https://zavik.example.org", false],
  ["https://notzavik.example", false],
  ["file:///etc/passwd", false],
  ["/docs/1", false],
])("a detail window shows %s: %s", (address, expected) => {
  expect(isAllowedDetailUrl(address)).toBe(expected);
});

test("a site that a link has led to gets no microphone, the client and the service do", () => {
  limitPermissions();
  const { setPermissionRequestHandler, setPermissionCheckHandler } = session.defaultSession;
  const request = vi.mocked(setPermissionRequestHandler).mock.lastCall?.[0];
  const check = vi.mocked(setPermissionCheckHandler).mock.lastCall?.[0];

  const service = { getURL: () => "https://zavik.example/docs/1" };
  const stranger = { getURL: () => "https://elsewhere.example" };
  const cases = [
    [mainPage, "media", true],
    [service, "media", true],
    [stranger, "media", false],
    [stranger, "geolocation", false],
    [stranger, "fullscreen", true],
  ] as const;
  for (const [page, permission, expected] of cases) {
    const answer = vi.fn();
    request?.(page as never, permission, answer, {} as never);
    expect(answer).toHaveBeenCalledExactlyOnceWith(expected);
    expect(check?.(page as never, permission, "", {} as never)).toBe(expected);
  }
});

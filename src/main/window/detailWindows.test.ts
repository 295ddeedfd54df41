import { session, systemPreferences } from "electron";
import { expect, test, vi } from "vitest";

const clientPage = "file:///client/index.html";
vi.mock("./clientPage", () => ({ isClientPage: (address: string) => address === clientPage }));
vi.mock("electron", () => {
  const pages = { setPermissionRequestHandler: vi.fn(), setPermissionCheckHandler: vi.fn() };
  return {
    session: { defaultSession: pages, fromPartition: () => pages },
    systemPreferences: { askForMediaAccess: vi.fn(async () => true) },
  };
});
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

limitPermissions();
const { setPermissionRequestHandler, setPermissionCheckHandler } = session.defaultSession;
const request = vi.mocked(setPermissionRequestHandler).mock.lastCall?.[0];
const check = vi.mocked(setPermissionCheckHandler).mock.lastCall?.[0];

type Permission = Parameters<NonNullable<typeof request>>[1];

const ask = (permission: Permission, asked: { requestingUrl: string; externalURL?: string }) =>
  new Promise((answer) => request?.({} as never, permission, answer, asked as never));

test("a frame of another site gets no microphone, the client and the service do", async () => {
  const service = "https://zavik.example/docs/1";
  const stranger = "https://elsewhere.example/";
  const cases = [
    [clientPage, "media", true],
    [service, "media", true],
    ["http://localhost:3000/docs/1", "media", true],
    ["http://localhost:8080/", "media", false],
    [stranger, "media", false],
    [stranger, "geolocation", false],
    [stranger, "fullscreen", true],
  ] as const;
  for (const [requestingUrl, permission, expected] of cases) {
    expect(await ask(permission, { requestingUrl })).toBe(expected);
    const details = requestingUrl === stranger ? {} : { requestingUrl };
    expect(check?.({} as never, permission, requestingUrl, details as never)).toBe(expected);
  }

  const programs = [
    [service, "mailto:ann@zavik.example", true],
    [service, "ms-msdt:/id", false],
    [stranger, "mailto:ann@zavik.example", false],
  ] as const;
  for (const [requestingUrl, externalURL, expected] of programs) {
    expect(await ask("openExternal", { requestingUrl, externalURL })).toBe(expected);
  }
});

test("macOS has the last word on its microphone", async () => {
  vi.stubGlobal("process", { ...process, platform: "darwin" });
  vi.mocked(systemPreferences.askForMediaAccess).mockResolvedValue(false);
  expect(await ask("media", { requestingUrl: clientPage })).toBe(false);
});

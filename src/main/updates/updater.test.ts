import { type EventEmitter, once } from "node:events";
import { mkdtempSync } from "node:fs";
import { access, mkdtemp } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { app } from "electron";
import { autoUpdater } from "electron-updater";
import { afterAll, afterEach, beforeEach, expect, test, vi } from "vitest";
import type { DesktopUpdaterState } from "@/bridge/updater";

const told: DesktopUpdaterState[] = [];
vi.mock("../bridge", () => ({ sendToPage: (_event: unknown, state: never) => told.push(state) }));
vi.mock("node:fs/promises", { spy: true });
vi.mock("@electron-toolkit/utils", () => ({ is: {} }));
vi.mock("electron", () => ({ app: { isPackaged: true, getVersion: vi.fn() }, shell: {} }));
vi.mock("electron-updater", async () => {
  const { EventEmitter } = await import("node:events");
  const calls = { setFeedURL: vi.fn(), checkForUpdates: vi.fn(), quitAndInstall: vi.fn() };
  return { autoUpdater: Object.assign(new EventEmitter(), calls) };
});

let reply = "";
const service = createServer((_request, response) => {
  if (reply) response.end(reply);
  else response.destroy();
}).listen(0, "127.0.0.1");
await once(service, "listening");
const api = `http://127.0.0.1:${(service.address() as AddressInfo).port}`;
vi.stubEnv("VITE_API_BASE_URL", `${api}/`);
afterAll(() => service.close());

const facility = vi.mocked(autoUpdater);
const emit = (name: string, details?: unknown) =>
  (autoUpdater as unknown as EventEmitter).emit(name, details);

const program = join(mkdtempSync(join(tmpdir(), "program-")), "client");

beforeEach(() => {
  vi.stubEnv("APPIMAGE", program);
  vi.resetModules();
  vi.clearAllMocks();
  facility.removeAllListeners();
  told.length = 0;
  reply = '{"version":"1.4.0"}';
  vi.mocked(app.getVersion).mockReturnValue("0.3.12-r.2");
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "info").mockImplementation(() => {});
});

afterEach(() => vi.restoreAllMocks());

const hasLookedUpVersion = () =>
  told.some(({ currentVersion }) => currentVersion !== "—") ||
  vi.mocked(console.warn).mock.calls.some(([text]) => String(text).includes("version lookup"));

async function startClient(installed = true) {
  Object.assign(app, { isPackaged: installed });
  const updater = await import("./updater");
  updater.initDesktopUpdater();
  if (installed) await expect.poll(() => facility.checkForUpdates).toHaveBeenCalled();
  // A late answer would be told to the next test.
  await expect.poll(hasLookedUpVersion).toBe(true);
  return updater;
}

test("a found update is downloaded, offered until dismissed, and installed on request", async () => {
  facility.checkForUpdates.mockImplementation(async () => {
    emit("checking-for-update");
    emit("update-available", { version: "0.3.13-r.1" });
    return { downloadPromise: Promise.reject(new Error("told by an event")) } as never;
  });
  const updater = await startClient();
  expect(facility.setFeedURL).toHaveBeenCalledExactlyOnceWith({
    provider: "generic",
    url: `${api}/v1/version/desktop/stable`,
  });
  expect(updater.getDesktopUpdaterState()).toMatchObject({
    status: "available",
    availableVersion: "0.3.13.1",
  });

  emit("download-progress", { percent: 41.6 });
  updater.dismissDesktopUpdateBanner();
  await updater.quitAndInstallDesktopUpdate();
  expect(facility.quitAndInstall).not.toHaveBeenCalled();
  expect(told.at(-1)).toMatchObject({
    status: "downloading",
    downloadPercent: 42,
    dismissedVersion: null,
  });

  emit("update-downloaded", { version: "0.3.13-r.1" });
  updater.dismissDesktopUpdateBanner();
  emit("update-downloaded", { version: "spring" });
  expect(told.at(-1)).toMatchObject({
    status: "ready",
    downloadPercent: 100,
    availableVersion: "spring",
    dismissedVersion: "0.3.13.1",
  });
  await updater.quitAndInstallDesktopUpdate();
  expect(facility.quitAndInstall).toHaveBeenCalledExactlyOnceWith(false, true);
});

test("only a check that the user asked for tells of its failure", async () => {
  facility.checkForUpdates.mockRejectedValue(new Error("no network"));
  const updater = await startClient();
  await expect.poll(() => told.at(-1)).toMatchObject({ status: "idle", errorMessage: null });

  const failed = { status: "error", errorMessage: "no network" };
  expect(await updater.checkDesktopUpdates(true)).toMatchObject(failed);

  facility.checkForUpdates.mockResolvedValue(null);
  const upToDate = { status: "upToDate", errorMessage: null };
  expect(await updater.checkDesktopUpdates(true)).toMatchObject(upToDate);
  emit("error", new Error("disk full"));
  expect(told.at(-1)).toMatchObject({ status: "error", errorMessage: "disk full" });
});

test.each([
  ["linux", access],
  ["win32", mkdtemp],
] as const)(
  "on %s a client that was installed for all users asks for no update",
  async (...each) => {
    const [platform, refused] = each;
    const updater = await startClient();
    vi.spyOn(process, "platform", "get").mockReturnValue(platform);
    vi.mocked(refused).mockRejectedValueOnce(new Error("EPERM"));
    expect(await updater.checkDesktopUpdates(true)).toMatchObject({
      status: "error",
      errorMessage: "你不能更改客户端所在的文件夹，请联系管理员",
    });
    expect(facility.checkForUpdates).toHaveBeenCalledOnce();
  },
);

test("a client that starts before the network asks again once it may be there", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  facility.checkForUpdates.mockRejectedValueOnce(new Error("no network"));
  reply = "";
  const updater = await startClient();
  expect(updater.getDesktopUpdaterState()).toMatchObject({ status: "idle", currentVersion: "—" });
  reply = '{"version":"1.4.0"}';
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  await expect.poll(() => updater.getDesktopUpdaterState().currentVersion).toBe("1.4.0.2");
  await expect.poll(() => facility.checkForUpdates).toHaveBeenCalledTimes(2);
});

test("a client that is not installed leaves updates alone and says so when asked", async () => {
  const updater = await startClient(false);
  const disabled = { status: "disabled", errorMessage: null };
  expect(updater.getDesktopUpdaterState()).toMatchObject(disabled);
  expect(await updater.checkDesktopUpdates(true)).toMatchObject({
    status: "disabled",
    errorMessage: "仅已安装的正式版支持在线更新。",
  });
  expect(facility.checkForUpdates).not.toHaveBeenCalled();
});

test.each([
  ["0.3.12-r.2", '{"version":" 1.4.0 "}', "1.4.0.2"],
  ["0.3.12", '{"version":"1.4.0"}', "1.4.0.0"],
  ["0.3.12.7", '{"version":"1.4.0"}', "1.4.0.7"],
  ["0.3.12", '{"version":"1.4"}', "—"],
  ["0.3.12", '{"version":14}', "—"],
  ["0.3.12", "<html>", "—"],
  ["0.3", '{"version":"1.4.0"}', "—"],
])("client %s at a service that answers %s shows version %s", async (own, answer, shown) => {
  vi.mocked(app.getVersion).mockReturnValue(own);
  reply = answer;
  const updater = await startClient(false);
  expect(updater.getDesktopUpdaterState().currentVersion).toBe(shown);
});

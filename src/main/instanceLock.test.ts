import { tmpdir } from "node:os";
import { app } from "electron";
import { afterEach, expect, test, vi } from "vitest";
import { takeInstanceLock } from "./instanceLock";

vi.mock("electron", () => ({ app: { requestSingleInstanceLock: vi.fn() } }));

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test.each([
  ["linux", tmpdir(), tmpdir()],
  ["linux", "/run/user/of-somebody-else", "/emptied/at/night"],
  ["linux", undefined, "/emptied/at/night"],
  ["darwin", tmpdir(), "/emptied/at/night"],
] as const)("on %s with %s for sockets, the lock lies in %s", (platform, sockets, place) => {
  vi.spyOn(process, "platform", "get").mockReturnValue(platform);
  vi.stubEnv("XDG_RUNTIME_DIR", sockets);
  vi.stubEnv("TMPDIR", "/emptied/at/night");
  vi.mocked(app.requestSingleInstanceLock).mockImplementation(() => process.env.TMPDIR === place);
  expect(takeInstanceLock()).toBe(true);
  expect(process.env.TMPDIR).toBe("/emptied/at/night");
});

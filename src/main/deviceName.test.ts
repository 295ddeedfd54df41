import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { resolveDeviceDisplayName } from "./deviceName";

test.each([
  ["linux", "studio.LOCAL", undefined, "studio"],
  ["linux", ".local", undefined, ".local"],
  ["linux", "", undefined, "Host"],
  ["win32", "desk", " ANN-PC ", "ANN-PC"],
  ["win32", "desk", "  ", "desk"],
] as const)(
  "on %s the host %j with COMPUTERNAME %j is called %j",
  (platform, host, name, shown) => {
    vi.stubEnv("COMPUTERNAME", name);
    expect(resolveDeviceDisplayName(platform, host)).toBe(shown);
  },
);

test("macOS knows the name from the system's settings", () => {
  const folder = mkdtempSync(join(tmpdir(), "device-name-"));
  const scutil = '#!/bin/sh\n[ "$*" = "--get ComputerName" ] && echo "林悦的 Mac"';
  writeFileSync(join(folder, "scutil"), scutil, { mode: 0o755 });
  vi.stubEnv("PATH", `${folder}:${process.env.PATH}`);
  expect(resolveDeviceDisplayName("darwin", "mac.local")).toBe("林悦的 Mac");

  rmSync(folder, { recursive: true });
  expect(resolveDeviceDisplayName("darwin", "mac.local")).toBe("mac");
});

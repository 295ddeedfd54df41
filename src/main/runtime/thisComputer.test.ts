import { cpSync, existsSync, mkdtempSync, writeFileSync } from "node:fs";
import { hostname, tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { startTestComputer } from "../../../dev/testing/computer";
import { readOrCreateDesktopClientDeviceId } from "../clientDeviceId";
import { rememberCall } from "./calls/openCalls";
import { desktop } from "./desktop";
import { setLocalExecutorAuth } from "./localExecutor";
import { knownHostIdentity, requireHostIdentity } from "./registration";
import { recognizeComputer, thisComputer } from "./thisComputer";

vi.mock("node:os", { spy: true });

const computer = await startTestComputer();
const folder = computer.userDataFolder;

/** Starts with the data in a folder, and answers what the service calls the computer then. */
async function startIn(userDataFolder: string) {
  await computer.signIn("harbor");
  await setLocalExecutorAuth(null);
  desktop.userDataFolder = userDataFolder;
  await recognizeComputer();
  await computer.signIn();
  return (await requireHostIdentity()).hostId;
}

test("a computer to which all data was copied is another one, and leaves the first one its work", async () => {
  const first = knownHostIdentity();
  const deviceId = readOrCreateDesktopClientDeviceId(folder);
  const { personId, organizationId, apiBaseUrl } = await requireHostIdentity();
  rememberCall("running", { personId, organizationId, apiBaseUrl });
  const copy = mkdtempSync(join(tmpdir(), "zavik-copy-"));
  cpSync(folder, copy, { recursive: true });

  const second = await startIn(copy);
  await computer.untilItPolls();
  expect(second).not.toBe(first?.hostId);
  expect(readOrCreateDesktopClientDeviceId(copy)).not.toBe(deviceId);
  expect(computer.requests("/v1/desktop/executor/result")).toEqual([]);

  // Also where both share the stored registrations, as with a profile that follows its user.
  expect(await startIn(folder)).toBe(first?.hostId);
  expect(await startIn(copy)).toBe(second);
  expect(readOrCreateDesktopClientDeviceId(folder)).toBe(deviceId);
  expect(await computer.resultOf("running")).toMatchObject({ ok: false });
});

const PROGRAMS = {
  darwin: [
    "ioreg",
    "-rd1 -c IOPlatformExpertDevice",
    '    "IOPlatformSerialNumber" = "C02"\n    "IOPlatformUUID" = "<id>"',
  ],
  win32: [
    "reg",
    "query HKLM\\SOFTWARE\\Microsoft\\Cryptography /v MachineGuid",
    "\r\nHKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Cryptography\r\n    MachineGuid    REG_SZ    <id>\r\n\r\n",
  ],
} as const;

/** The mark of a computer whose system calls it by an id, or says nothing. */
async function markOf(platform: keyof typeof PROGRAMS, id: string) {
  const [program, args, output] = PROGRAMS[platform];
  const programs = mkdtempSync(join(tmpdir(), "zavik-programs-"));
  vi.stubEnv("PATH", `${programs}:${process.env.PATH}`);
  const told = output.replace("<id>", id);
  const script = `#!/bin/sh\n[ "$*" = '${args}' ] && cat <<'END'\n${told}\nEND`;
  writeFileSync(join(programs, program), id ? script : "#!/bin/sh\nexit 1", { mode: 0o755 });
  await recognizeComputer(platform);
  vi.unstubAllEnvs();
  return thisComputer();
}

test.each(["darwin", "win32"] as const)(
  "on %s the system tells which computer it is",
  async (on) => {
    const mark = await markOf(on, "A1-B2");
    expect(await markOf(on, "A1-B3")).not.toBe(mark);
    expect(await markOf(on, "A1-B2")).toBe(mark);
    expect(mark).toMatch(/^[\da-f]{64}$/);
    expect(existsSync(join(folder, "zavik.desktop.computer"))).toBe(true);
  },
);

test("a computer that does not say so is still the last one, on Windows the one of its name", async () => {
  const mark = await markOf("darwin", "A1-B2");
  expect(await markOf("darwin", "")).toBe(mark);
  const named = await markOf("win32", "");
  expect(named).not.toBe(mark);
  expect(await markOf("win32", "")).toBe(named);
  vi.mocked(hostname).mockReturnValueOnce("next-door");
  expect(await markOf("win32", "")).not.toBe(named);
});

import { cpSync, existsSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { startTestComputer } from "../../../dev/testing/computer";
import { readOrCreateDesktopClientDeviceId } from "../clientDeviceId";
import { rememberCall } from "./calls/openCalls";
import { desktop } from "./desktop";
import { setLocalExecutorAuth } from "./localExecutor";
import { knownHostIdentity, requireHostIdentity } from "./registration";
import { recognizeComputer, thisComputer } from "./thisComputer";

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

test.each(["darwin", "win32"] as const)(
  "on %s the system tells which computer it is, and one that does not answer is still the last",
  async (platform) => {
    const [program, args, output] = PROGRAMS[platform];
    const programs = mkdtempSync(join(tmpdir(), "zavik-programs-"));
    vi.stubEnv("PATH", `${programs}:${process.env.PATH}`);
    async function markOf(id: string) {
      const told = output.replace("<id>", id);
      const script = `#!/bin/sh\n[ "$*" = '${args}' ] && cat <<'END'\n${told}\nEND`;
      writeFileSync(join(programs, program), id ? script : "#!/bin/sh\nexit 1", { mode: 0o755 });
      await recognizeComputer(platform);
      return thisComputer();
    }
    const mark = await markOf("A1-B2");
    expect(await markOf("A1-B3")).not.toBe(mark);
    expect(await markOf("A1-B2")).toBe(mark);
    expect(await markOf("")).toBe(mark);
    expect(mark).toMatch(/^[\da-f]{64}$/);
    expect(existsSync(join(folder, "zavik.desktop.computer"))).toBe(true);
    vi.unstubAllEnvs();
  },
);

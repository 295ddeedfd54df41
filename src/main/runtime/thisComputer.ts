import { createHash } from "node:crypto";
import { readFile, rm } from "node:fs/promises";
import { hostname } from "node:os";
import { join } from "node:path";
import { DESKTOP_CLIENT_DEVICE_ID_FILENAME } from "../clientDeviceId";
import { readFileIfThere, replaceOwnFile } from "../files";
import { runProgram } from "../programs/programs";
import { OPEN_CALLS_FILENAME } from "./calls/openCalls";
import { desktop } from "./desktop";
import { failureText } from "./secrets";

/** Says on which computer the files of this folder were used last. */
const COMPUTER_FILENAME = "zavik.desktop.computer";

/** What must not go on elsewhere when the folder is copied. */
const OWN_FILENAMES = [DESKTOP_CLIENT_DEVICE_ID_FILENAME, OPEN_CALLS_FILENAME];

const LIMITS = { timeoutMs: 5000, maxOutputBytes: 65_536 };

/** What the system calls the computer, whatever its user does. It is in no file that they copy. */
async function readSystemId(platform: NodeJS.Platform): Promise<string | undefined> {
  async function find(id: RegExp, program: string, ...args: string[]) {
    const { stdout, timedOut } = await runProgram(program, args, LIMITS);
    if (timedOut) throw new Error(`${program} does not answer`);
    return id.exec(stdout)?.[1];
  }
  if (platform === "darwin") {
    return find(/"IOPlatformUUID" = "(.+?)"/, "ioreg", "-rd1", "-c", "IOPlatformExpertDevice");
  }
  if (platform === "win32") {
    const key = "HKLM\\SOFTWARE\\Microsoft\\Cryptography";
    const id = await find(/MachineGuid\s+REG_SZ\s+(\S+)/, "reg", "query", key, "/v", "MachineGuid");
    // Many administrators forbid the registry. Their computers have names that nobody else changes.
    return id ?? hostname();
  }
  return (await readFile("/etc/machine-id", "utf8")).trim();
}

let computer = "";

/**
 * A mark of this computer, which tells it from all others that have got its files. Another account or
 * folder on it counts as one of them. Empty where the system has never told.
 */
export const thisComputer = (): string => computer;

/** Comes before anything is read that belongs to one computer. */
export async function recognizeComputer(platform = process.platform): Promise<void> {
  const folder = desktop.userDataFolder;
  const place = join(folder, COMPUTER_FILENAME);
  try {
    const last = readFileIfThere(place) ?? "";
    computer = last;
    const systemId = await readSystemId(platform);
    if (!systemId) return;
    computer = createHash("sha256")
      .update(JSON.stringify([systemId, folder]))
      .digest("hex");
    if (computer === last) return;
    if (last) {
      for (const name of OWN_FILENAMES) await rm(join(folder, name), { force: true });
    }
    replaceOwnFile(place, computer);
  } catch (error) {
    console.warn("[local-executor] computer not recognized", failureText(error));
  }
}

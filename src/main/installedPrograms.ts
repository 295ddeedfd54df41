import { access, constants, stat } from "node:fs/promises";
import { delimiter, resolve } from "node:path";
import { runProgram } from "./programs";
import { untilSearchPathIsKnown } from "./searchPath";

/** What package managers install on Windows is a batch file. */
const endings = process.platform === "win32" ? [".exe", ".cmd"] : [""];

/** A folder may be "executed" as well, which lets one enter it. */
async function isExecutable(path: string): Promise<boolean> {
  try {
    await access(path, constants.X_OK);
    return (await stat(path)).isFile();
  } catch {
    return false;
  }
}

/** The full path of an installed program, or null. */
export async function resolveBinaryInPath(command: string): Promise<string | null> {
  await untilSearchPathIsKnown();
  const folders = process.env.PATH?.split(delimiter).filter(Boolean) ?? [];
  for (const folder of folders) {
    for (const ending of endings) {
      const path = resolve(folder, command + ending);
      if (await isExecutable(path)) return path;
    }
  }
  return null;
}

/** What an installed program tells about itself, or null when it fails or takes too long. */
export async function askProgram(
  path: string,
  args: string[],
  timeoutMs: number,
): Promise<{ stdout: string; stderr: string } | null> {
  const limits = { timeoutMs, maxOutputBytes: 65_536 };
  const run = await runProgram(path, args, limits).catch(() => null);
  return run?.exitCode === 0 && !run.timedOut ? run : null;
}

export const firstLineOf = (output: string): string | null =>
  output.trim().split("\n")[0]?.trim() || null;

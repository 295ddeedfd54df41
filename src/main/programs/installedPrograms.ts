import { findProgram } from "./programStart";
import { runProgram } from "./programs";
import { untilSearchPathIsKnown } from "./searchPath";

/** The full path of an installed program, or null. */
export async function resolveBinaryInPath(command: string): Promise<string | null> {
  await untilSearchPathIsKnown();
  return findProgram(command);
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

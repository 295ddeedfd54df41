import { join } from "node:path";
import { runProgram } from "../../programs";
import { assertInsideRoot } from "./containment";

type ProgramResult = Awaited<ReturnType<typeof runProgram>>;

/** What a program that an agent runs may take. */
export const programLimits = { timeoutMs: 60_000, maxOutputBytes: 65_536 };

export async function runShellCommand(
  rootPath: string,
  command: string,
  args: string[],
  cwdRelative = ".",
): Promise<ProgramResult> {
  const cwd = await assertInsideRoot(rootPath, join(rootPath, cwdRelative));
  return runProgram(command, args, { cwd, ...programLimits });
}

/** A program that a signal ended counts as failed with 1. */
export function formatShellResult({
  exitCode,
  timedOut,
  truncated,
  stdout,
  stderr,
}: ProgramResult): string {
  return [
    `exitCode: ${exitCode ?? 1}`,
    ...(timedOut ? ["timedOut: true"] : []),
    ...(truncated ? ["outputTruncated: true"] : []),
    ...(stdout ? ["", "stdout:", stdout] : []),
    ...(stderr ? ["", "stderr:", stderr] : []),
  ].join("\n");
}

import { runProgram } from "../programs/programs";
import { untilSearchPathIsKnown } from "../programs/searchPath";

const LIMITS = { timeoutMs: 60_000, maxOutputBytes: 65_536 };

/**
 * Runs a program for an agent and answers what the agent reads of it. A program that a signal ended
 * counts as failed with 1.
 */
export async function runForAgent(
  program: string,
  args: string[],
  surroundings: { cwd?: string; windowsHide?: boolean; signal: AbortSignal },
): Promise<string> {
  await untilSearchPathIsKnown();
  const run = await runProgram(program, args, { ...surroundings, ...LIMITS });
  return [
    `exitCode: ${run.exitCode ?? 1}`,
    ...(run.timedOut ? ["timedOut: true"] : []),
    ...(run.truncated ? ["outputTruncated: true"] : []),
    ...(run.stdout ? ["", "stdout:", run.stdout] : []),
    ...(run.stderr ? ["", "stderr:", run.stderr] : []),
  ].join("\n");
}

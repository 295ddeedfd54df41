import { type ChildProcess, spawnSync } from "node:child_process";
import { once } from "node:events";
import { accessSync, constants, statSync } from "node:fs";
import { delimiter, resolve } from "node:path";
import type { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
// On Windows npx, npm and their like are batch files, which Node does not start.
import { spawn } from "cross-spawn";

/** How long a program may take to end by itself, when it is asked to, and when it is killed. */
const CLOSE_LIMIT_MS = 2000;
const TERM_LIMIT_MS = 5000;
const KILL_LIMIT_MS = 1000;

const onWindows = process.platform === "win32";

/** What package managers install on Windows is a batch file. */
const PROGRAM_ENDINGS = [".com", ".exe", ".bat", ".cmd"];

interface Surroundings {
  cwd?: string;
  env?: NodeJS.ProcessEnv;
  /** Windows: false lets a console window appear. */
  windowsHide?: boolean;
}

/** Both are null when the program could not be ended. */
interface Ending {
  /** Null when a signal ended the program. */
  exitCode: number | null;
  endedBy: NodeJS.Signals | null;
}

interface RunningProgram {
  stdin: Writable;
  stdout: Readable;
  stderr: Readable;
  /** Aborted when the program has ended, while there may still be output to read. */
  gone: AbortSignal;
  /** The program has ended and its output is read. Fails when it could not be started. */
  ended: Promise<Ending>;
  /** Ends the program with everything that it has started. */
  stop: () => Promise<void>;
  /** Ends its input first, upon which it may end by itself. */
  close: () => Promise<void>;
}

interface ProgramResult extends Ending {
  stdout: string;
  stderr: string;
  /** One of the outputs was longer than what is kept of it. */
  truncated: boolean;
  timedOut: boolean;
}

/** A folder may be "executed" as well, which lets one enter it. */
function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** The full path of an installed program, or null. */
export function findProgram(command: string, searchPath = process.env.PATH ?? ""): string | null {
  const endings = onWindows && !/\.(com|exe|bat|cmd)$/i.test(command) ? PROGRAM_ENDINGS : [""];
  return (
    searchPath
      .split(delimiter)
      .filter(Boolean)
      .flatMap((folder) => endings.map((ending) => resolve(folder, command + ending)))
      .find(isExecutable) ?? null
  );
}

/**
 * What is started for a command. Windows would first look for it where it is to work, and anybody may
 * have put a program there: without a path it means an installed one, or what is built into the shell.
 */
function resolveStart(command: string, args: string[], surroundings: Surroundings) {
  const options = { windowsHide: true, ...surroundings, detached: !onWindows };
  if (!onWindows) return { program: command, args, options };

  options.env = { ...(surroundings.env ?? process.env), NoDefaultCurrentDirectoryInExePath: "1" };
  const program = /[\\/:]/.test(command) ? command : findProgram(command, surroundings.env?.PATH);
  if (program) return { program, args, options };
  const quoted = [command, ...args].map((word) => `"${word.replaceAll('"', '""')}"`);
  // The shell knows what is built into it only without quotes.
  if (/^\w+$/.test(command)) quoted[0] = command;
  return {
    program: process.env.comspec ?? "cmd.exe",
    args: ["/d", "/s", "/c", `"${quoted.join(" ")}"`],
    options: { ...options, windowsVerbatimArguments: true },
  };
}

/** Signals a program with everything that it has started; answers whether any of it was there. */
function signalAll({ pid, exitCode }: ChildProcess, signal: NodeJS.Signals | 0): boolean {
  if (pid === undefined) return false;
  try {
    if (!onWindows) return process.kill(-pid, signal);
    // Windows has no process groups, and no signal that asks a program to end. Once a program has
    // ended, its number may be another's.
    if (exitCode !== null) return false;
    if (signal) spawnSync("taskkill", ["/pid", String(pid), "/t", "/f"], { windowsHide: true });
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

const running = new Set<ChildProcess>();

process.on("exit", () => {
  for (const child of running) signalAll(child, "SIGKILL");
});

/** Answers whether something is over before the time is. */
async function endsWithin(limitMs: number, isThere: () => boolean): Promise<boolean> {
  const deadline = performance.now() + limitMs;
  while (isThere()) {
    if (performance.now() > deadline) return false;
    await wait(50);
  }
  return true;
}

function supervise(child: ChildProcess) {
  let closed = false;
  let stopping: Promise<void> | undefined;
  const givenUp = new AbortController();

  async function endAll() {
    if (child.pid === undefined) return;
    signalAll(child, "SIGTERM");
    if (await endsWithin(TERM_LIMIT_MS, () => !closed || signalAll(child, 0))) return;
    signalAll(child, "SIGKILL");
    // Something that has left the group may hold the output open for ever.
    child.stdout?.destroy();
    child.stderr?.destroy();
    // What runs as another user, as with sudo, cannot be killed. Nobody waits for it.
    if (!(await endsWithin(KILL_LIMIT_MS, () => !closed))) givenUp.abort();
  }
  const stop = () => {
    stopping ??= endAll();
    return stopping;
  };

  async function end(): Promise<Ending> {
    try {
      const [exitCode, endedBy] = await once(child, "close", { signal: givenUp.signal });
      closed = true;
      await stopping;
      return { exitCode, endedBy };
    } catch (failure) {
      if (givenUp.signal.aborted) return { exitCode: null, endedBy: null };
      throw failure;
    } finally {
      running.delete(child);
    }
  }
  const ended = end();
  // Whoever reads the output first asks for the ending too late to be the one who hears of a failure.
  ended.catch(() => {});

  running.add(child);
  return { ended, stop };
}

/**
 * Starts a program, without a shell, to talk with it over its standard streams. What it has started
 * ends with it. Aborting the signal ends it.
 */
export function startProgram(
  program: string,
  args: string[],
  { signal, ...surroundings }: Surroundings & { signal?: AbortSignal } = {},
): RunningProgram {
  const start = resolveStart(program, args, surroundings);
  const child = spawn(start.program, start.args, {
    ...start.options,
    stdio: ["pipe", "pipe", "pipe"],
  });
  const { stdin, stdout, stderr } = child;
  // A program may end while it is written to.
  stdin.on("error", () => {});
  const { ended, stop } = supervise(child);
  signal?.addEventListener("abort", stop);
  if (signal?.aborted) stop();
  const gone = new AbortController();
  child.once("exit", () => {
    gone.abort();
    stop();
  });
  async function close() {
    stdin.end();
    await endsWithin(CLOSE_LIMIT_MS, () => child.pid !== undefined && !gone.signal.aborted);
    await stop();
  }
  return { stdin, stdout, stderr, gone: gone.signal, ended, stop, close };
}

/** Keeps the first bytes of an output and reads past the rest. */
function keepStart(output: Readable, maxBytes: number) {
  const pieces: Buffer[] = [];
  let room = maxBytes;
  let truncated = false;
  output.on("data", (piece: Buffer) => {
    if (piece.length > room) truncated = true;
    if (room > 0) pieces.push(piece.subarray(0, room));
    room = Math.max(0, room - piece.length);
  });
  return () => ({ text: Buffer.concat(pieces).toString("utf8"), truncated });
}

/** Runs a program to its end, without a shell and without input. Aborting the signal ends it. */
export async function runProgram(
  program: string,
  args: string[],
  {
    timeoutMs,
    maxOutputBytes,
    signal,
    ...surroundings
  }: Surroundings & { timeoutMs: number; maxOutputBytes: number; signal?: AbortSignal },
): Promise<ProgramResult> {
  const start = resolveStart(program, args, surroundings);
  const child = spawn(start.program, start.args, {
    ...start.options,
    stdio: ["ignore", "pipe", "pipe"],
  });
  const stdout = keepStart(child.stdout, maxOutputBytes);
  const stderr = keepStart(child.stderr, maxOutputBytes);
  const { ended, stop } = supervise(child);

  let timedOut = false;
  const limit = setTimeout(() => {
    timedOut = true;
    stop();
  }, timeoutMs);
  signal?.addEventListener("abort", stop);
  try {
    const ending = await ended;
    const [output, errors] = [stdout(), stderr()];
    return {
      ...ending,
      stdout: output.text,
      stderr: errors.text,
      truncated: output.truncated || errors.truncated,
      timedOut,
    };
  } finally {
    clearTimeout(limit);
    signal?.removeEventListener("abort", stop);
  }
}

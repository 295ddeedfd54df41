import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import type { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";
import { outputText } from "./outputText";
import { type Surroundings, startOf } from "./programStart";
import { endWithHost, signalAll } from "./signals";

/** How long a program may take to end by itself, when it is asked to, and when it is killed. */
const CLOSE_LIMIT_MS = 2000;
const TERM_LIMIT_MS = 5000;
const KILL_LIMIT_MS = 1000;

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

/** Answers whether something is over before the time is. */
async function endsWithin(limitMs: number, isThere: () => boolean): Promise<boolean> {
  const deadline = performance.now() + limitMs;
  while (isThere()) {
    if (performance.now() > deadline) return false;
    await wait(50);
  }
  return true;
}

interface Supervision {
  /** Aborting it ends the program, or keeps it from being started. */
  signal?: AbortSignal;
}

function supervise(child: ChildProcess, { signal }: Supervision) {
  const letGo = endWithHost(child);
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
      letGo();
      signal?.removeEventListener("abort", stop);
    }
  }
  signal?.addEventListener("abort", stop);
  const ended = end();
  // Whoever reads the output first asks for the ending too late to be the one who hears of a failure.
  ended.catch(() => {});
  return { ended, stop };
}

/**
 * Starts a program, without a shell, to talk with it over its standard streams. What it has started
 * ends with it.
 */
export function startProgram(
  program: string,
  args: string[],
  { signal, ...surroundings }: Surroundings & Supervision = {},
): RunningProgram {
  signal?.throwIfAborted();
  const start = startOf(program, args, surroundings);
  const child = start.spawn(start.program, start.args, {
    ...start.options,
    stdio: ["pipe", "pipe", "pipe"],
  });
  const { stdin, stdout, stderr } = child;
  // A program may end while it is written to.
  stdin.on("error", () => {});
  const { ended, stop } = supervise(child, { signal });
  const gone = new AbortController();
  child.once("exit", () => {
    gone.abort();
    void stop();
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
  return async () => ({ text: await outputText(Buffer.concat(pieces)), truncated });
}

interface RunLimits extends Supervision {
  timeoutMs: number;
  maxOutputBytes: number;
}

/** Runs a program to its end, without a shell and without input. */
export async function runProgram(
  program: string,
  args: string[],
  { timeoutMs, maxOutputBytes, signal, ...surroundings }: Surroundings & RunLimits,
): Promise<ProgramResult> {
  signal?.throwIfAborted();
  const start = startOf(program, args, surroundings);
  const child = start.spawn(start.program, start.args, {
    ...start.options,
    stdio: ["ignore", "pipe", "pipe"],
  });
  const stdout = keepStart(child.stdout, maxOutputBytes);
  const stderr = keepStart(child.stderr, maxOutputBytes);
  const { ended, stop } = supervise(child, { signal });

  let timedOut = false;
  const limit = setTimeout(() => {
    timedOut = true;
    void stop();
  }, timeoutMs);
  const ending = await ended.finally(() => clearTimeout(limit));
  const [output, errors] = await Promise.all([stdout(), stderr()]);
  return {
    ...ending,
    stdout: output.text,
    stderr: errors.text,
    truncated: output.truncated || errors.truncated,
    timedOut,
  };
}

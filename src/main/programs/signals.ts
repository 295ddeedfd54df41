import { type ChildProcess, execFile, spawn, spawnSync } from "node:child_process";

const onWindows = process.platform === "win32";

/** Signals a program with everything that it has started; answers whether any of it was there. */
export function signalAll({ pid, exitCode }: ChildProcess, signal: NodeJS.Signals | 0): boolean {
  if (pid === undefined) return false;
  try {
    if (!onWindows) return process.kill(-pid, signal);
    // Windows has no process groups, and no signal that asks a program to end. Once a program has
    // ended, its number may be another's.
    if (exitCode !== null) return false;
    const order = ["/pid", String(pid), "/t", "/f"];
    // Only the last word is waited for: it may also be the host's own.
    if (signal === "SIGKILL") spawnSync("taskkill", order, { windowsHide: true });
    else if (signal) execFile("taskkill", order, { windowsHide: true }, () => {});
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** What runs, with the signal that it gets when the host ends. */
const running = new Map<ChildProcess, NodeJS.Signals>();

/** Sees its input end when the host is killed, which can signal nothing any more, and does that then. */
const WATCH = 'while read -r line; do orders=$line; done; eval "$orders"';

let watch: ReturnType<typeof startWatch> | undefined;

function startWatch() {
  const shell = spawn("/bin/sh", ["-c", WATCH], {
    cwd: "/",
    detached: true,
    stdio: ["pipe", "ignore", "ignore"],
  });
  // Without it only a killed host leaves something behind.
  shell.on("error", () => {});
  shell.stdin.on("error", () => {});
  shell.once("close", () => {
    watch = undefined;
  });
  shell.unref();
  return shell;
}

function tellWatch() {
  // Windows ends what a killed host has started itself.
  if (onWindows) return;
  watch ??= startWatch();
  const orders = [...running].map(([{ pid }, signal]) => `kill -s ${signal.slice(3)} -- -${pid};`);
  watch.stdin.write(`${orders.join("")}\n`);
}

process.on("exit", () => {
  for (const [child, signal] of running) signalAll(child, signal);
  watch?.kill("SIGKILL");
});

/** Has a program that was started end with the host, whatever ends that, until the answer is called. */
export function endWithHost(child: ChildProcess, signal: NodeJS.Signals): () => void {
  if (child.pid === undefined) return () => {};
  running.set(child, signal);
  tellWatch();
  return () => {
    running.delete(child);
    tellWatch();
  };
}

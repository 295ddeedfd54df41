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

const running = new Set<ChildProcess>();

/**
 * Sees its input end with the host, whatever ends that. Programs are told as when their terminal is closed:
 * coding agents then end their commands, which have left the group, and login shells clean up.
 */
const WATCH = `
  while read -r line; do groups=$line; done
  [ "$groups" ] || exit
  kill -s HUP -- $groups
  sleep 5
  kill -s KILL -- $groups`;

let watch: ReturnType<typeof startWatch> | undefined;

function startWatch() {
  const shell = spawn("/bin/sh", ["-c", WATCH], {
    cwd: "/",
    detached: true,
    stdio: ["pipe", "ignore", "ignore"],
  });
  // Without it the host leaves behind what it has not stopped.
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
  watch.stdin.write(`${[...running].map(({ pid }) => `-${pid}`).join(" ")}\n`);
}

process.on("exit", () => {
  if (onWindows) for (const child of running) signalAll(child, "SIGKILL");
});

/** Has a program that was started end with the host, until the answer is called. */
export function endWithHost(child: ChildProcess): () => void {
  if (child.pid === undefined) return () => {};
  running.add(child);
  tellWatch();
  return () => {
    running.delete(child);
    tellWatch();
  };
}

import { spawnSync } from "node:child_process";

/** Whether a process still runs. A dead one stays listed until the system has noticed. */
export function isAlive(pid: number): boolean {
  const { stdout } = spawnSync("/bin/ps", ["-o", "stat=", "-p", String(pid)], { encoding: "utf8" });
  return /^[^Z\s]/.test(stdout);
}

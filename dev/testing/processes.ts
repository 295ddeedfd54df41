import { spawnSync } from "node:child_process";
import { vi } from "vitest";

/** Whether a process still runs. A dead one stays listed until the system has noticed. */
export function isAlive(pid: number): boolean {
  const { stdout } = spawnSync("/bin/ps", ["-o", "stat=", "-p", String(pid)], { encoding: "utf8" });
  return /^[^Z\s]/.test(stdout);
}

/** The seconds that a program has to end pass in no time, until the clock is restored. */
export function hurryClock() {
  let now = performance.now();
  return vi.spyOn(performance, "now").mockImplementation(() => {
    now += 400;
    return now;
  });
}

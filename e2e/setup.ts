import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Runs the development service for all end-to-end tests, and clears away what they leave. */
export default async function prepare() {
  const scratch = mkdtempSync(join(tmpdir(), "zavik-feed-"));
  process.env.TMPDIR = scratch;
  const service = spawn(process.execPath, ["--import", "tsx", "dev/service/index.ts"], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  const ended = once(service, "exit");
  // It says a line when it is ready.
  const isReady = await Promise.race([
    once(service.stdout, "data").then(() => true),
    ended.then(() => false),
  ]);
  if (!isReady) throw new Error("The development service did not start. Does another one run?");
  return async () => {
    service.kill();
    await ended;
    rmSync(scratch, { recursive: true, force: true });
  };
}

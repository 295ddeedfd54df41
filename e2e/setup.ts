import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startDevelopmentService } from "../dev/developmentService.mjs";

/** Runs the development service for all end-to-end tests, and clears away what they leave. */
export default async function prepare() {
  const scratch = mkdtempSync(join(tmpdir(), "zavik-feed-"));
  process.env.TMPDIR = scratch;
  const service = await startDevelopmentService();
  return () => {
    service.kill();
    rmSync(scratch, { recursive: true, force: true });
  };
}

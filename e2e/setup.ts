import { writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { startDevelopmentService } from "../dev/developmentService.mjs";
import { openTemporaryFolder } from "../dev/testing/temporaryFolder";

/** Runs the development service for all end-to-end tests, and clears away what they leave. */
export default async function prepare() {
  const scratch = openTemporaryFolder();
  let service = await startDevelopmentService();
  let hasEnded = false;

  /** Lets tests end the service; it comes back with the sample data. */
  function keepAlive() {
    writeFileSync(join(scratch, "service.pid"), String(service.pid));
    service.once("exit", async () => {
      if (hasEnded) return;
      service = await startDevelopmentService();
      keepAlive();
    });
  }

  keepAlive();
  return async () => {
    hasEnded = true;
    service.kill();
    const clear = () => rm(scratch, { recursive: true, force: true });
    // The last client may still be putting its profile in order.
    await clear().catch(() => wait(1000).then(clear));
  };
}

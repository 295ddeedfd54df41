import { spawn } from "node:child_process";
import { once } from "node:events";
import { watch } from "node:fs";

/** Starts the development service and resolves once it is ready. It ends with this process. */
export async function startDevelopmentService() {
  const service = spawn(process.execPath, ["--import", "tsx", "dev/service/index.ts"], {
    stdio: ["ignore", "pipe", "inherit", "ipc"],
  });
  service.stdout.pipe(process.stdout);
  // The first thing it prints is that it is ready.
  const ready = await Promise.race([
    once(service.stdout, "data").then(() => true),
    once(service, "exit").then(() => false),
  ]);
  if (!ready) throw new Error("The development service did not start.");
  return service;
}

/** Starts the service anew whenever its code has changed; sign-ins outlive that. */
export function restartWhenChanged(service) {
  let running = service;
  let restart;
  watch("dev/service", { recursive: true }, () => {
    clearTimeout(restart);
    restart = setTimeout(async () => {
      if (running?.kill()) await once(running, "exit");
      running = await startDevelopmentService().catch((error) => console.error(error.message));
    }, 200);
  });
}

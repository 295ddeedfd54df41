import { serve } from "@hono/node-server";
import type { Base } from "./call";
import { createService } from "./service";

/** A client without settings of its own is built for these. */
const runtimePort = 12001;
const webPort = 3000;

function listen(base: Base, port: number): Promise<void> {
  return new Promise((resolve, reject) => {
    const server = serve({ fetch: base.fetch, port, hostname: "127.0.0.1" }, () => resolve());
    server.on("error", (error: NodeJS.ErrnoException) =>
      reject(
        error.code === "EADDRINUSE"
          ? new Error(`Port ${port} is in use. End the program that holds it first.`)
          : error,
      ),
    );
  });
}

const { runtime, web } = createService();
Promise.all([listen(runtime, runtimePort), listen(web, webPort)]).then(
  () =>
    console.log(
      `The development service is ready: runtime API on port ${runtimePort}, web application on port ${webPort}.`,
    ),
  (error: Error) => {
    console.error(error.message);
    process.exit(1);
  },
);

// Started by another program, the service ends with it.
process.once("disconnect", () => process.exit());

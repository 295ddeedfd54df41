import { serve } from "@hono/node-server";
import type { Base } from "./call";
import { createService } from "./service";

/** A client without settings of its own is built for these. */
const runtimePort = 12001;
const webPort = 3000;

/** The client asks for "localhost", which may be either; another program may hold only one of them. */
const ownAddresses = ["127.0.0.1", "::1"];

function listen(base: Base, port: number, hostname: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const server = serve({ fetch: base.fetch, port, hostname }, () => resolve());
    server.on("error", (error: NodeJS.ErrnoException) => {
      // A system without IPv6 has no second address.
      if (error.code === "EADDRNOTAVAIL" || error.code === "EAFNOSUPPORT") resolve();
      else if (error.code !== "EADDRINUSE") reject(error);
      else reject(new Error(`Port ${port} is in use. End the program that holds it first.`));
    });
  });
}

const { runtime, web } = createService();
const listening = ownAddresses.flatMap((address) => [
  listen(runtime, runtimePort, address),
  listen(web, webPort, address),
]);
Promise.all(listening).then(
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

import { afterAll, beforeAll } from "vitest";
import { type Client, dev, signIn, startClient } from "./client";

/** One signed-in client for all tests of a file; `service` steers the service beforehand. */
export function signedInClient(service: object = {}): Client {
  const client = {} as Client;
  beforeAll(async () => {
    await dev(service);
    Object.assign(client, await startClient());
    await signIn(client);
  });
  afterAll(() => client.close?.());
  return client;
}

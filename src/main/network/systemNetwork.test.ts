import { once } from "node:events";
import { createServer } from "node:https";
import type { AddressInfo } from "node:net";
import type { Session } from "electron";
import { afterAll, beforeAll, expect, test, vi } from "vitest";

vi.stubEnv("VITE_SERVICE_DOMAIN", "zavik.example");
const { openSystemNetwork, systemFetch } = await import("./systemNetwork");

/** Made for this test, for "localhost", by nobody whom Node knows. */
const key = `-----BEGIN PRIVATE KEY-----
MIGHAgEAMBMGByqGSM49AgEGCCqGSM49AwEHBG0wawIBAQQgtd1/A/LM2FG3gt+7
YWD4FOGh2sr2bWMaWRvgmcSlacuhRANCAAQHwU376pdv4G2YDEcIlINkT8IkzWcc
7YCHq83JG+neXZLQkQ1u4FQDul3TKFGXakCNl2hHtilOfZ7M+hBWsmNE
-----END PRIVATE KEY-----`;
const cert = `-----BEGIN CERTIFICATE-----
MIIBljCCATugAwIBAgIUHmza70ELZitohy2PM3JajATNLnIwCgYIKoZIzj0EAwIw
FDESMBAGA1UEAwwJbG9jYWxob3N0MCAXDTI3MDEwMTA0MzEzM1oYDzIxMjYxMjA4
MDQzMTMzWjAUMRIwEAYDVQQDDAlsb2NhbGhvc3QwWTATBgcqhkjOPQIBBggqhkjO
PQMBBwNCAAQHwU376pdv4G2YDEcIlINkT8IkzWcc7YCHq83JG+neXZLQkQ1u4FQD
ul3TKFGXakCNl2hHtilOfZ7M+hBWsmNEo2kwZzAdBgNVHQ4EFgQUrVzA2MTaStRi
ihw4QWHBrpEh7iEwHwYDVR0jBBgwFoAUrVzA2MTaStRiihw4QWHBrpEh7iEwDwYD
VR0TAQH/BAUwAwEB/zAUBgNVHREEDTALgglsb2NhbGhvc3QwCgYIKoZIzj0EAwID
SQAwRgIhAKv9iTC9w/sGGh5ussllSxz065MIyu9+fi41kdCfwBEgAiEA4o7cyk/x
GI/8KdwCl36WHvXPct9FoOYjV3F7/Aju7rM=
-----END CERTIFICATE-----`;

const gateway = createServer({ key, cert }, (_request, response) => response.end());
const passOn = vi.fn();
const passBack = vi.fn();
let way = "DIRECT";
const net = { request: vi.fn() };

const sessionThat = (answers: (url: string) => Promise<Response>) =>
  ({
    resolveProxy: async () => way,
    fetch: answers,
    webRequest: { onBeforeSendHeaders: passOn, onHeadersReceived: passBack },
  }) as unknown as Session;

beforeAll(async () => {
  await once(gateway.listen(0), "listening");
  openSystemNetwork([sessionThat(async () => new Response("by Chromium"))], net);
});

afterAll(() => void gateway.close());

test("Chromium judges a certificate that Node does not know, and repeats no other failure", async () => {
  const { port } = gateway.address() as AddressInfo;
  const order = { method: "POST", body: "order" };
  const reply = systemFetch(`https://localhost:${port}`, order, (reply) => reply.text());
  expect(await reply).toBe("by Chromium");
  await expect(systemFetch("http://127.0.0.1:1", {}, vi.fn())).rejects.toThrow("fetch failed");
});

test("a server that is too far away for Node's patience gets more of it", async () => {
  const tries = [{ code: "ETIMEDOUT" }, { code: "ENETUNREACH" }];
  const far = new TypeError("fetch failed", { cause: { errors: tries } });
  const send = vi.spyOn(globalThis, "fetch").mockRejectedValueOnce(far);
  send.mockResolvedValueOnce(new Response("there"));
  const reply = systemFetch("http://127.0.0.1:1", {}, (reply) => reply.text());
  expect(await reply).toBe("there");
  send.mockRestore();
});

test.each([
  ["by a proxy", "PROXY gate.example:8080;DIRECT", 200],
  ["directly, as before, when the system cannot tell", "", "fetch failed"],
])("a request goes %s", async (_how, named, outcome) => {
  way = named;
  const reply = systemFetch("http://127.0.0.1:1", {}, async ({ status }) => status);
  expect(await reply.catch(({ message }) => message)).toBe(outcome);
});

test("a request that Chromium passes on takes the sign-in to the service alone", () => {
  const [listener] = passOn.mock.lastCall ?? [];
  const headersFor = (url: string) => {
    const send = vi.fn();
    listener({ url, requestHeaders: { authorization: "Bearer a", accept: "*/*" } }, send);
    return Object.keys(send.mock.lastCall?.[0].requestHeaders);
  };
  expect(headersFor("https://files.zavik.example/1")).toEqual(["authorization", "accept"]);
  expect(headersFor("https://storage.example/1")).toEqual(["accept"]);
});

test("what a gateway writes in Chinese above a reply fits into one, and leads where it did", () => {
  const [listener] = passBack.mock.lastCall ?? [];
  const pass = vi.fn();
  const gate = "https://gate.example/登录?来自=客户端";
  const head = { responseHeaders: { Via: ["公司网关"], Location: [gate] } };
  listener({ ...head, statusLine: "HTTP/1.1 302 请先登录" }, pass);
  const { responseHeaders, statusLine } = pass.mock.lastCall?.[0] ?? {};
  const headers = { Via: responseHeaders.Via[0], Location: responseHeaders.Location[0] };
  const reply = new Response("", { headers, statusText: statusLine.split(" ")[2] });
  expect(reply.headers.get("Location")).toBe(new URL(gate).href);
});

test("running answers are spread, so that each session has connections left for others", async () => {
  way = "PROXY gate.example:8080";
  const asked: string[][] = [[], []];
  openSystemNetwork(
    asked.map((addresses) =>
      sessionThat(async (address) => {
        addresses.push(address);
        return new Response();
      }),
    ),
    net,
  );
  for (const answer of ["1", "2", "3", "4"]) {
    void systemFetch(`http://127.0.0.1/${answer}`, {}, () => new Promise(() => {}));
    await systemFetch("http://127.0.0.1", {}, async () => "something short");
  }
  const answers = asked.map((addresses) =>
    addresses.filter((address) => /\d$/.test(new URL(address).pathname)),
  );
  expect(answers.map(({ length }) => length)).toEqual([2, 2]);
});

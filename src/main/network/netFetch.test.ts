import { once } from "node:events";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { Readable } from "node:stream";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, expect, test, vi } from "vitest";

vi.stubEnv("VITE_SERVICE_DOMAIN", "zavik.example");
const { netFetchJson, untilReply } = await import("./netFetch");
const { isAllowedDesktopUrl } = await import("./systemNetwork");

let received: { method?: string; headers: IncomingHttpHeaders; body: string };
let base = "";

const server = createServer(async (request, response) => {
  request.on("error", () => {});
  received = { method: request.method, headers: request.headers, body: await text(request) };
  if (request.url === "/silent") return;
  if (request.url === "/stuck") {
    response.write("half");
    return;
  }
  if (request.url === "/endless") {
    const piece = Buffer.alloc(1e6);
    new Readable({
      read() {
        this.push(piece);
      },
    }).pipe(response);
    return;
  }
  if (request.url === "/cut") {
    response.write("half", () => response.destroy());
    return;
  }
  const [, status, isPage] = request.url?.split("/") ?? [];
  if (isPage) response.setHeader("Content-Type", "text/html; charset=utf-8");
  response.statusCode = Number(status);
  if (response.statusCode === 307) response.setHeader("Location", "/200");
  response.end("é");
});

beforeAll(async () => {
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  base = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});

afterAll(() => {
  server.closeAllConnections();
  server.close();
});

test.each([
  ["https://zavik.example/v1/feed", true],
  ["https://api.ZAVIK.example", true],
  ["http://localhost:12001/v1", true],
  ["http://app.localhost", true],
  ["https://notzavik.example", false],
  ["https://zavik.example.evil.test", false],
  ["http://ann:secret@localhost:12001", false],
  ["http://[::1]:12001", false],
  ["http://192.168.0.1", false],
  ["file:///etc/passwd", false],
  ["/v1/feed", false],
])("%s may be fetched: %s", (url, allowed) => {
  expect(isAllowedDesktopUrl(url)).toBe(allowed);
});

test("sends bytes before text, with one content type", async () => {
  const result = await netFetchJson({
    url: `${base}/404`,
    method: "POST",
    headers: { "content-type": "a/a", "Content-Type": "b/b", "X-Org": "o1" },
    contentType: "multipart/form-data; boundary=x",
    body: "ignored",
    bodyBase64: btoa("bytes"),
  });
  expect(received).toMatchObject({
    method: "POST",
    body: "bytes",
    headers: { "content-type": "multipart/form-data; boundary=x", "x-org": "o1" },
  });
  expect(result).toEqual({
    ok: false,
    status: 404,
    bodyText: "é",
    contentType: null,
    contentDisposition: null,
  });
});

test("a binary reply carries its bytes, whatever its status", async () => {
  const result = await netFetchJson({ url: `${base}/500`, responseType: "binary" });
  expect(result).toMatchObject({ ok: false, status: 500, bodyText: "", bodyBase64: "w6k=" });
});

test.each([
  ["that was asked for", "200/page", "binary", 200],
  ["without a word", "204/page", "text", 204],
  ["that tells what is wrong with the request", "413/page", "text", 413],
] as const)("a page %s is an answer", async (_what, path, responseType, status) => {
  const reply = await netFetchJson({ url: `${base}/${path}`, responseType });
  expect(reply).toMatchObject({ ok: status < 300, status });
});

test.each([
  ["a page in place of data", "200/page", "text"],
  ["a page that wants a sign-in to the network", "401/page", "binary"],
  ["a proxy's own refusal", "407", "text"],
] as const)("%s is none", async (_what, path, responseType) => {
  await expect(netFetchJson({ url: `${base}/${path}`, responseType })).rejects.toThrow(
    /^Desktop network request failed/,
  );
});

test("what gets no reply fails with its reason", async () => {
  await expect(netFetchJson({ url: "ftp://zavik.example" })).rejects.toThrow(
    "Blocked desktop net fetch: ftp://zavik.example",
  );
  await expect(netFetchJson({ url: "http://127.0.0.1:1" })).rejects.toThrow(
    /^Desktop network request failed \(fetch failed: .+\)$/,
  );
  await expect(netFetchJson({ url: `${base}/cut` })).rejects.toThrow(
    /^Desktop network request failed \(terminated: .+\)$/,
  );
  const giveUp = new AbortController();
  const waiting = netFetchJson({ url: `${base}/silent` }, giveUp.signal);
  giveUp.abort(new Error("signed out"));
  await expect(waiting).rejects.toThrow(/^signed out$/);
});

test("what is sent goes nowhere else, and an answer without end is given up", async () => {
  expect(await netFetchJson({ url: `${base}/307` })).toMatchObject({ status: 200 });
  const sent = netFetchJson({ url: `${base}/307`, method: "POST", body: "secret" });
  await expect(sent).rejects.toThrow("unexpected redirect");
  await expect(netFetchJson({ url: `${base}/endless` })).rejects.toThrow("the answer is too long");
});

test.each([
  ["a minute", {}, 60_000],
  ["the time that its caller gives it", { limitMs: 90_000 }, 90_000],
  [
    "the time that a slow line takes for the request, and a minute",
    { body: "é".repeat(1e5) },
    100_000,
  ],
])("a service that says nothing is given up after %s", async (_what, request, limit) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const waiting = netFetchJson({ url: `${base}/silent`, method: "POST", ...request });
  const onEnd = vi.fn();
  waiting.catch(onEnd);
  await vi.advanceTimersByTimeAsync(limit - 1);
  expect(onEnd).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  vi.useRealTimers();
  await expect(waiting).rejects.toThrow("Desktop network request failed (no answer)");
});

test("an answer that gets stuck on its way is given up as well", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const waiting = netFetchJson({ url: `${base}/stuck` });
  await untilReply(5000, new AbortController().signal);
  vi.advanceTimersByTime(60_000);
  vi.useRealTimers();
  await expect(waiting).rejects.toThrow("Desktop network request failed (no answer)");
});

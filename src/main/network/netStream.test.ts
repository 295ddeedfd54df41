import { once } from "node:events";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import type { NetStreamNews } from "@/bridge/netFetch";
import { sendToPage } from "../bridge";
import { closeStream, openStream } from "./netStream";

vi.mock("../bridge", () => ({ sendToPage: vi.fn() }));

const newsOf = (stream: string) =>
  vi
    .mocked(sendToPage<{ id: string; news: NetStreamNews }>)
    .mock.calls.flatMap(([, { id, news }]) => (id === stream ? [news] : []));

test("an answer that breaks off is passed on up to there, in few pieces", async () => {
  const words = Array.from({ length: 200 }, (_, index) => `${index} `);
  const server = createServer(async (_request, reply) => {
    for (const word of words) {
      reply.write(word);
      await wait(1);
    }
    reply.destroy();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  const begun = performance.now();
  await openStream({ id: "answer", request: { url: `http://127.0.0.1:${port}` } });
  const ms = performance.now() - begun;
  server.close();

  const news = newsOf("answer");
  const pieces = news.flatMap((each) => (each.type === "piece" ? [each.bytes] : []));
  expect(Buffer.concat(pieces).toString()).toBe(words.join(""));
  // One each 20 ms, however long a busy machine takes.
  expect(pieces.length).toBeLessThan(2 + ms / 20);
  expect(news.at(-1)).toMatchObject({ type: "end", error: /terminated/ });
});

test("of a file it is told what has gone out, and no more of it goes once its stream is closed", async () => {
  const server = createServer();
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = server.address() as AddressInfo;
  const bodyBase64 = Buffer.alloc(3e7).toString("base64");
  const request = { url: `http://127.0.0.1:${port}`, method: "POST", bodyBase64 };
  const arrival = once(server, "request");
  const sending = openStream({ id: "file", request });
  const [asked] = (await arrival) as [IncomingMessage];
  asked.on("error", () => {});
  // The server reads none of it: what goes out fills the buffers on the way.
  const shares = () => newsOf("file").flatMap((news) => (news.type === "sent" ? news.share : []));
  await expect.poll(() => Math.max(...shares())).toBeGreaterThan(0);

  closeStream("file");
  await sending;
  asked.resume();
  await expect.poll(() => asked.destroyed).toBe(true);
  expect(asked.complete).toBe(false);
  expect(Math.max(...shares())).toBeLessThan(1);
  server.close();
});

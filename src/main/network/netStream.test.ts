import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as wait } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import type { NetStreamNews } from "@/bridge/netFetch";
import { sendToPage } from "../bridge";
import { openStream } from "./netStream";

vi.mock("../bridge", () => ({ sendToPage: vi.fn() }));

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

  const news = vi
    .mocked(sendToPage<{ news: NetStreamNews }>)
    .mock.calls.map(([, payload]) => payload.news);
  const pieces = news.flatMap((each) => (each.type === "piece" ? [each.bytes] : []));
  expect(Buffer.concat(pieces).toString()).toBe(words.join(""));
  // One each 20 ms, however long a busy machine takes.
  expect(pieces.length).toBeLessThan(2 + ms / 20);
  expect(news.at(-1)).toMatchObject({ type: "end", error: /terminated/ });
});

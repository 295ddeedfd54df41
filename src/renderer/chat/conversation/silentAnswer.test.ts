import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { hearAll } from "./silentAnswer";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const away = () => Promise.reject(new Error("Failed to fetch"));

test.each([
  ["the agent works on", [3, 3, 3, 3], "arrives"],
  ["the service has more of it", [3, 3, 4], "is given up"],
  ["the service writes down what has arrived", [1, 2, 3], "arrives"],
  ["the service has the whole of it", [Infinity], "is given up"],
  ["there is no network at all", [3, null, 3, null], "arrives"],
  ["a look at the session hangs", [3, new Promise<number>(() => {})], "arrives"],
])("when nothing arrives while %s", async (_, extents, outcome) => {
  const connection: { arrive?(piece: Uint8Array): void } = {};
  const cancel = vi.fn();
  const answer = new ReadableStream({
    start(controller) {
      connection.arrive = (piece) => controller.enqueue(piece);
    },
    cancel,
  });
  const told = extents.map((extent) => () => (extent === null ? away() : Promise.resolve(extent)));
  const reader = hearAll(
    answer,
    () => (told.shift() ?? away)(),
    0,
    () => 3,
  ).getReader();
  const first = new Uint8Array([1]);
  connection.arrive?.(first);
  expect(await reader.read()).toEqual({ done: false, value: first });

  const next = reader.read().then(
    () => "arrives",
    (error) => error instanceof TypeError && "is given up",
  );
  await vi.advanceTimersByTimeAsync(60_000);
  expect(cancel).toHaveBeenCalledTimes(outcome === "arrives" ? 0 : 1);
  if (outcome === "arrives") connection.arrive?.(first);
  expect(await next).toBe(outcome);
});

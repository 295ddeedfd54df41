import { once } from "node:events";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { withoutSecrets } from "../secrets";
import { createWecomBotByQr } from "./wecomBot";

const SESSION = { data: { scode: "s&1" } };

/** WeCom's replies, one for each request; the last one goes on. Null never comes. */
function answerWith(...replies: (object | string | number | null)[]) {
  const requests: string[] = [];
  vi.stubGlobal("fetch", async (url: string, { signal }: { signal: AbortSignal }) => {
    const reply = replies[Math.min(requests.length, replies.length - 1)];
    requests.push(url);
    if (reply === null) await once(signal, "abort").then(() => signal.throwIfAborted());
    if (typeof reply === "number") return new Response("", { status: reply });
    return new Response(typeof reply === "string" ? reply : JSON.stringify(reply));
  });
  return requests;
}

const log = vi.spyOn(console, "info").mockImplementation(() => {});
vi.spyOn(console, "warn").mockImplementation(() => {});

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test("a bot is made as soon as the user has scanned the code", async () => {
  const waiting = { data: { status: "waiting" } };
  const unfinished = { status: "SUCCESS" };
  const bot_info = { botid: "b1", secret: "hush-hush" };
  const done = { data: { status: "SUCCESS", bot_info } };
  const requests = answerWith(SESSION, waiting, 502, unfinished, done);
  const openPage = vi.fn(() => new Promise<void>(() => {}));
  const made = createWecomBotByQr(openPage);
  await vi.advanceTimersByTimeAsync(9_000);
  expect(await made).toEqual({ botId: "b1", botSecret: "hush-hush" });

  const site = "https://work.weixin.qq.com/ai/qc";
  expect(openPage).toHaveBeenCalledWith(`${site}/gen?source=wecom_cli_external&scode=s%261`);
  expect(requests[0]).toMatch(`${site}/generate?source=wecom_cli_external&plat=`);
  expect(requests.slice(1)).toEqual(Array(4).fill(`${site}/query_result?scode=s%261`));
  expect(JSON.stringify(log.mock.calls)).not.toContain("hush");
  expect(withoutSecrets("hush-hush")).toBe("[secret]");
});

test.each([
  [[500], "WeCom QR authorization could not be started"],
  [[{ data: { scode: " " } }], "WeCom QR authorization returned an invalid session"],
  [[SESSION, '{"secret": "hush"'], "WeCom QR authorization returned an invalid reply"],
  [[SESSION, { data: { status: "expired" } }], "WeCom QR authorization timed out"],
  [[SESSION, null], "WeCom QR authorization timed out"],
])("the replies %j end with: %s", async (replies, error) => {
  answerWith(...replies);
  const failing = expect(createWecomBotByQr(async () => {})).rejects.toThrow(new Error(error));
  await vi.advanceTimersByTimeAsync(5 * 60_000 + 3_000);
  await failing;
});

test("without a browser there is nothing to wait for", async () => {
  const requests = answerWith(SESSION, {});
  const failing = expect(createWecomBotByQr(() => Promise.reject(new Error("no browser"))));
  await failing.rejects.toThrow("no browser");
  const asked = requests.length;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(requests).toHaveLength(asked);
});

test("whoever asks again has closed the page, and gets a new one", async () => {
  answerWith(SESSION, {}, SESSION, { data: { status: "done", bot: { id: "b2", secret: "hush" } } });
  const openPage = vi.fn(async () => {});
  const first = createWecomBotByQr(openPage);
  await vi.advanceTimersByTimeAsync(1_000);
  const second = createWecomBotByQr(openPage);
  await vi.advanceTimersByTimeAsync(3_000);
  expect(await Promise.all([first, second])).toEqual([null, { botId: "b2", botSecret: "hush" }]);
  expect(openPage).toHaveBeenCalledTimes(2);
});

import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { followWeixinLogin } from "./weixinConnection";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function begin(statuses: string[], connection?: object) {
  const end = new AbortController();
  const stages: string[] = [];
  const connected = vi.fn();
  const poll = vi.fn(async (_ticket: string) => ({ status: statuses.shift() ?? "", connection }));
  const start = async () => ({ qrcode: "ticket", qrcodeImageContent: "https://weixin.example" });
  const show = ({ name }: { name: string }) => void stages.push(name);
  void followWeixinLogin({ start, poll }, end.signal, show, connected);
  return { end, stages, connected, poll };
}

test("a login is asked for every two seconds until it is confirmed", async () => {
  const { stages, connected, poll } = begin(["wait", "scanned", "scaned", "confirmed"], {
    endpointId: "weixin1",
  });
  await vi.advanceTimersByTimeAsync(1999);
  expect(poll).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(4001);
  expect(stages).toEqual(["loading", "ready", "scanned"]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(stages).toEqual(["loading", "ready", "scanned", "confirmed"]);
  expect(poll.mock.calls).toEqual(Array(4).fill(["ticket"]));
  expect(connected).toHaveBeenCalledExactlyOnceWith("weixin1");
});

test("nothing is asked or shown once the dialog has closed", async () => {
  const { end, stages, poll } = begin(["expired"]);
  await vi.advanceTimersByTimeAsync(100);
  end.abort();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(poll).not.toHaveBeenCalled();
  expect(stages).toEqual(["loading", "ready"]);
});

test("a refused login says why", async () => {
  const show = vi.fn();
  const refuse = () => Promise.reject(new Error("未登录"));
  await followWeixinLogin(
    { start: refuse, poll: refuse },
    new AbortController().signal,
    show,
    vi.fn(),
  );
  expect(show).toHaveBeenLastCalledWith({ name: "error", reason: "未登录" });
});

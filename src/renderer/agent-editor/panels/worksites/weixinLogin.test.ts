import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { pollMyWeixinQrLogin, startMyWeixinQrLogin } from "@/renderer/client/weixinConnection";
import { followWeixinLogin } from "./weixinLogin";

vi.mock("@/renderer/client/weixinConnection");
const start = vi.mocked(startMyWeixinQrLogin);
const poll = vi.mocked(pollMyWeixinQrLogin);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.resetAllMocks();
});

function begin(statuses: string[], connection?: object) {
  const end = new AbortController();
  const stages: string[] = [];
  const connected = vi.fn();
  poll.mockImplementation(async () => ({ status: statuses.shift() ?? "", connection }));
  start.mockResolvedValue({ qrcode: "ticket", qrcodeImageContent: "https://weixin.example" });
  const show = ({ name }: { name: string }) => void stages.push(name);
  void followWeixinLogin(end.signal, show, connected);
  return { end, stages, connected };
}

test("a login is asked for every two seconds until it is confirmed", async () => {
  const { stages, connected } = begin(["wait", "scanned", "scaned", "confirmed"], {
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
  const { end, stages } = begin(["expired"]);
  await vi.advanceTimersByTimeAsync(100);
  end.abort();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(poll).not.toHaveBeenCalled();
  expect(stages).toEqual(["loading", "ready"]);
});

test("a refused login says why", async () => {
  const show = vi.fn();
  start.mockRejectedValue(new Error("未登录"));
  await followWeixinLogin(new AbortController().signal, show, vi.fn());
  expect(show).toHaveBeenLastCalledWith({ name: "error", reason: "未登录" });
});

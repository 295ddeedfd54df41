// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { DesktopApi } from "@/bridge/contract";
import { noticeReply, useIsConnected } from "./connection";
import { renewOnReturn } from "./userReturn";

const Connection = () => (useIsConnected() ? "there" : "gone");
const page = document.createElement("div");
await act(async () => createRoot(page).render(<Connection />));

const service = "http://localhost:12001/v1/notifications";
const onReturn = vi.fn();
window.addEventListener("online", onReturn);

/** What the service answers when it is asked whether it is there; nothing when it is gone. */
let general: number | undefined;
const netFetch = vi.fn(async () => {
  if (general === undefined) throw new Error("fetch failed");
  return { status: general };
});
window.api = { netFetch } as unknown as DesktopApi;
vi.useFakeTimers({ toFake: ["performance", "setTimeout"] });

test.each([
  ["a request without a reply, as all of them", "gone", 1, service, undefined, undefined],
  ["a request to which a gateway answers, as to all of them", "gone", 1, service, 502, 502],
  ["a request without a reply, alone", "there", 1, service, undefined, 200],
  ["a request at which one part of the service fails", "there", 1, service, 503, 200],
  ["a refusal", "there", 0, service, 403, undefined],
  [
    "a picture that another program keeps back",
    "there",
    0,
    "http://localhost:8080/a",
    undefined,
    502,
  ],
])("after %s the service is %s", async (_what, state, returns, address, status, all) => {
  onReturn.mockClear();
  netFetch.mockClear();
  general = all;
  await act(() => vi.advanceTimersByTimeAsync(5000));
  await act(async () => noticeReply(address, status));
  expect(page.textContent).toBe(state);
  expect(netFetch).toHaveBeenCalledTimes(returns);

  general = 200;
  await act(() => vi.advanceTimersByTimeAsync(5000));
  expect(page.textContent).toBe("there");
  expect(onReturn).toHaveBeenCalledTimes(returns);
});

test("what fails again right after a return is repeated although nobody else asks, ever more rarely", async () => {
  general = 200;
  await act(() => vi.advanceTimersByTimeAsync(150_000));
  onReturn.mockClear();
  const fail = () => noticeReply(service);
  window.addEventListener("online", fail);
  await act(async () => fail());
  expect(onReturn).toHaveBeenCalledTimes(1);
  await act(() => vi.advanceTimersByTimeAsync(6000));
  expect(onReturn).toHaveBeenCalledTimes(2);
  await act(() => vi.advanceTimersByTimeAsync(600_000));
  expect(onReturn.mock.calls.length).toBeLessThan(20);

  // Later, it is as soon again.
  window.removeEventListener("online", fail);
  await act(() => vi.advanceTimersByTimeAsync(300_000));
  onReturn.mockClear();
  window.addEventListener("online", fail, { once: true });
  await act(async () => fail());
  await act(() => vi.advanceTimersByTimeAsync(6000));
  expect(onReturn).toHaveBeenCalledTimes(2);
});

test("a service that is gone is not looked for while nobody can see that", async () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(true);
  general = undefined;
  await act(async () => noticeReply(service));
  netFetch.mockClear();
  await act(() => vi.advanceTimersByTimeAsync(60_000));
  expect(netFetch).not.toHaveBeenCalled();

  general = 200;
  hidden.mockReturnValue(false);
  await act(async () => void document.dispatchEvent(new Event("visibilitychange")));
  expect(page.textContent).toBe("there");
});

test("all screens are renewed after a sleep, as soon as the service is there, and after a pause", async () => {
  let wake = () => {};
  const onAwake = (listener: () => void) => {
    wake = listener;
  };
  Object.assign(window.api as object, { onAwake });
  const renew = vi.fn();
  window.addEventListener("focus", renew);
  renewOnReturn();
  general = undefined;
  wake();
  await act(() => vi.advanceTimersByTimeAsync(4000));
  general = 200;
  expect(renew).not.toHaveBeenCalled();
  await act(() => vi.advanceTimersByTimeAsync(2000));
  expect(renew).toHaveBeenCalledOnce();

  // Nobody has slept or left the window, but the user has been away.
  const touch = () => window.dispatchEvent(new Event("pointermove"));
  touch();
  renew.mockClear();
  await act(() => vi.advanceTimersByTimeAsync(30_000));
  touch();
  expect(renew).not.toHaveBeenCalled();
  await act(() => vi.advanceTimersByTimeAsync(61_000));
  touch();
  touch();
  expect(renew).toHaveBeenCalledOnce();
});

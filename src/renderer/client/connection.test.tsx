// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { noticeReply, useIsConnected } from "./connection";

const Connection = () => (useIsConnected() ? "there" : "gone");
const page = document.createElement("div");
await act(async () => createRoot(page).render(<Connection />));

const service = "http://localhost:12001/v1/notifications";
const onReturn = vi.fn();
window.addEventListener("online", onReturn);
vi.useFakeTimers({ toFake: ["performance"] });

test.each([
  ["a request without a reply", "gone", 1, service, undefined],
  ["a request at which one part of the service fails", "there", 1, service, 503],
  ["a refusal", "there", 0, service, 403],
  ["a picture that another program keeps back", "there", 0, "http://localhost:8080/a", undefined],
])("after %s the service is %s", async (_what, state, returns, address, status) => {
  onReturn.mockClear();
  vi.advanceTimersByTime(5000);
  await act(async () => noticeReply(address, status));
  expect(page.textContent).toBe(state);
  await act(async () => noticeReply(service, 200));
  expect(page.textContent).toBe("there");
  expect(onReturn).toHaveBeenCalledTimes(returns);
});

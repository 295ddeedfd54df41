// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import type { LocalExecutorAuth } from "@/bridge/localExecutor";
import { getTokens } from "@/renderer/client/session/tokens";
import { installTestHost } from "../../../dev/testing/host";
import { useSessionExpiredListener } from "./sessionExpiry";

const host = installTestHost();
let report = (_token: string) => {};

function Listener() {
  useSessionExpiredListener();
  return null;
}

test("a token that the host was refused is renewed, and only a refused renewal ends the session", async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  const onSessionExpired = (listener: typeof report) => {
    report = listener;
    return () => {};
  };
  Object.assign(host.api, { onSessionExpired });
  const lent: string[] = [];
  const setAuth = async (auth: LocalExecutorAuth) => void lent.push(auth.accessToken);
  Object.assign(host.api.localExecutor, { setAuth });
  const { accessToken } = await host.signIn("linyue");
  const root = createRoot(document.createElement("div"));
  await act(async () => root.render(<Listener />));

  async function refuse(token: string, timesLent: number) {
    report(token);
    const lentBy = () => vi.advanceTimersByTime(1000) && lent.length;
    await expect.poll(lentBy).toBe(timesLent);
  }
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await refuse(accessToken, 2);
  const renewed = (await getTokens()).accessToken ?? "";
  // The host had not heard of the new one yet.
  await refuse(accessToken, 3);
  // Nor had a part of the service.
  await refuse(renewed, 4);
  vi.useRealTimers();
  expect(renewed).not.toBe(accessToken);
  expect(new Set(lent)).toEqual(new Set([renewed]));
  await host.dev({ revoke: "refresh" });
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 61_000);
  report(renewed);
  await expect.poll(() => location.hash).toBe("#/agent?expired=1");
  clock.mockRestore();
  expect((await getTokens()).accessToken).toBeNull();
  await act(async () => root.unmount());
});

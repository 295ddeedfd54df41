// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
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
  const { accessToken } = await host.signIn("linyue");
  const root = createRoot(document.createElement("div"));
  await act(async () => root.render(<Listener />));

  const stored = async () => (await getTokens()).accessToken ?? "";
  report(accessToken);
  await expect.poll(stored).not.toBe(accessToken);
  // The host had not heard of the new one yet.
  report(accessToken);
  const renewed = await stored();
  // Half of the service does not know it yet.
  report(renewed);
  report(renewed);
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  expect(await stored()).toBe(renewed);
  await host.dev({ revoke: "refresh" });
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 61_000);
  await expect.poll(() => location.hash, { timeout: 9000 }).toBe("#/agent?expired=1");
  clock.mockRestore();
  expect((await getTokens()).accessToken).toBeNull();
  await act(async () => root.unmount());
});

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

test("a token that the host was refused is renewed once; refused again, it ends the session", async () => {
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
  report(await stored());
  await expect.poll(() => location.hash).toBe("#/agent?expired=1");
  expect((await getTokens()).accessToken).toBeNull();
  await act(async () => root.unmount());
});

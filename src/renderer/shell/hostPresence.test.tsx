// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { refreshDesktopAuth } from "@/renderer/client/session/auth";
import { signOut } from "@/renderer/client/session/signIn";
import { installTestHost } from "../../../dev/testing/host";
import { useDesktopHostPresence } from "./hostPresence";

const host = installTestHost();

function Frame() {
  useDesktopHostPresence();
  return null;
}

test("a sign-out reaches the host while it still waits to be registered", async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  const lend = vi.spyOn(host.api.localExecutor, "setAuth");
  lend.mockReturnValueOnce(new Promise(() => {}));
  await host.signIn("linyue");
  await refreshDesktopAuth();
  const root = createRoot(document.createElement("div"));
  root.render(<Frame />);
  await expect.poll(() => lend.mock.lastCall).toEqual([expect.objectContaining({}), {}]);

  await signOut();
  await expect.poll(() => lend.mock.lastCall).toEqual([null]);
  act(() => root.unmount());
});

// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { writeSessionLocal } from "@/renderer/client/chats/sessionLocalSettings";
import { serveChat } from "./desktopHost";

test("the host learns what a chat allows although the computer cannot be registered", async () => {
  const setPermissionMode = vi.fn();
  const localExecutor = {
    setAuth: () => Promise.reject(new Error("HTTP 503")),
    setShellAllowlist: () => {},
    setWorkspaceRoot: () => {},
    setPermissionMode,
    start: () => {},
    stop: () => {},
  };
  vi.stubGlobal("api", { localExecutor });
  const chat = { paneId: "pane-1", sessionId: "ses01" };
  writeSessionLocal(chat, { permissionMode: "normal" });
  const leave = serveChat(chat);
  const told = { sessionId: "ses01", mode: "normal" };
  await expect.poll(() => setPermissionMode.mock.lastCall).toEqual([told]);
  leave();
});

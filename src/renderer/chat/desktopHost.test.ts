// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { chatOfSession } from "@/renderer/client/chats/chatRecords";
import { changeSettings } from "@/renderer/client/chats/chatSettings";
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
  const chatId = chatOfSession("ses01");
  changeSettings(chatId, { permissionMode: "normal" });
  const leave = serveChat(chatId, "ses01");
  const told = { sessionId: "ses01", mode: "normal" };
  await expect.poll(() => setPermissionMode.mock.lastCall).toEqual([told]);
  leave();
});

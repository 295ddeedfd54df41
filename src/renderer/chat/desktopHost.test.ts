// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { chatOfSession } from "@/renderer/client/chats/chatRecords";
import { changeSettings } from "@/renderer/client/chats/chatSettings";
import { installTestHost } from "../../../dev/testing/host";
import { addShellAllowlistPrefixAndSync } from "../approvals/shellAllowlist";
import type { ChatSessionSummary } from "../client/chats/chatSessions";
import { identifyComputer, otherHostName, serveChat } from "./desktopHost";
import { throwUnlessBoundHere } from "./localCli/openTurn";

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

test("a copy of the page's storage on another computer keeps nothing that the first one was allowed", async () => {
  const { api, signIn } = installTestHost();
  await signIn("linyue");
  const setShellAllowlist = vi.fn();
  const asked = { boundHostId: "desk" } as ChatSessionSummary;
  async function identify(hostId: string, computer: string) {
    const ensureHostRegistered = async () => ({ hostId, computer });
    const addShellAllowlistPrefix = () => {};
    const own = { ensureHostRegistered, setShellAllowlist, addShellAllowlistPrefix };
    Object.assign(api.localExecutor, own);
    await identifyComputer();
    return otherHostName(asked);
  }
  expect(await identify("desk", "A")).toBeNull();
  await addShellAllowlistPrefixAndSync("npm test");
  setShellAllowlist.mockClear();
  expect(await identify("desk registered anew", "A")).toBeNull();
  // To a coding agent there, the service would send nothing any more.
  expect(() => throwUnlessBoundHere(asked)).toThrow("重新登记");
  expect(setShellAllowlist).not.toHaveBeenCalled();
  expect(await identify("laptop", "B")).toBe("desk");
  expect(setShellAllowlist).toHaveBeenLastCalledWith([]);
});

// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import type { SessionLocalEntry } from "./sessionLocalSettings";

const KEY = "zavik.desktop.sessionLocal";
const empty: SessionLocalEntry = { workspaceRoot: null, permissionMode: "auto" };
const linInQingyu = { personId: "lin", organizationId: "qingyu" };

/** The client starts, and somebody is still signed in. */
async function start(member = linInQingyu) {
  vi.resetModules();
  const profile = { id: member.personId, email: "" };
  localStorage.setItem("zavik.desktop.userProfile", JSON.stringify(profile));
  const { beginMemberScope } = await import("../session/memberScope");
  const settings = await import("./sessionLocalSettings");
  beginMemberScope(member);
  const newChat = () => ({ paneId: settings.firstPaneId(), sessionId: null });
  return { ...settings, beginMemberScope, newChat };
}

const inSession = (sessionId: string) => ({ paneId: "pane-1", sessionId });

beforeEach(() => localStorage.clear());

test("a new chat has what its own member chose for it, also after a restart", async () => {
  const before = await start();
  before.writeSessionLocal(before.newChat(), { workspaceRoot: "/home/lin/work" });
  before.writeSessionLocal({ paneId: "pane-2", sessionId: null }, { workspaceRoot: "/tmp" });

  const setWorkspaceRoot = vi.fn(async () => {});
  vi.stubGlobal("api", { localExecutor: { setWorkspaceRoot, setPermissionMode: async () => {} } });
  const now = await start();
  for (const other of [
    { ...linInQingyu, organizationId: "harbor" },
    { ...linInQingyu, personId: "chen" },
  ]) {
    now.beginMemberScope(other);
    expect(now.readSessionLocal(now.newChat())).toEqual(empty);
    expect(setWorkspaceRoot).toHaveBeenLastCalledWith({ sessionId: null, rootPath: null });
  }
  now.beginMemberScope(linInQingyu);
  expect(now.readSessionLocal(now.newChat()).workspaceRoot).toBe("/home/lin/work");
  // Panes are numbered anew, so this one is another.
  expect(now.readSessionLocal({ paneId: "pane-2", sessionId: null })).toEqual(empty);
});

test.each<[Partial<SessionLocalEntry>, Partial<SessionLocalEntry>, SessionLocalEntry]>([
  [{ permissionMode: "normal" }, {}, { workspaceRoot: null, permissionMode: "normal" }],
  [{}, { permissionMode: "normal" }, { workspaceRoot: null, permissionMode: "normal" }],
  [
    { workspaceRoot: "/a" },
    { workspaceRoot: "/b" },
    { workspaceRoot: "/a", permissionMode: "auto" },
  ],
])("a new session keeps what was chosen before it: %o over %o", async (chosen, before, kept) => {
  const settings = await start();
  settings.writeSessionLocal(settings.newChat(), chosen);
  settings.writeSessionLocal(inSession("a"), before);
  settings.promotePaneLocalToSession(settings.newChat().paneId, "a");
  expect(settings.readSessionLocal(inSession("a"))).toEqual(kept);
  expect(settings.readSessionLocal(settings.newChat())).toEqual(empty);
});

test("what earlier versions kept for all chats goes on for the person who used them", async () => {
  const earlier = { bySession: { a: { permissionMode: "default" } }, byPane: { "pane-1": {} } };
  localStorage.setItem(KEY, JSON.stringify(earlier));
  localStorage.setItem("zavik.desktop.workspaceRoot", "/home/lin/work");
  const settings = await start();
  expect(settings.readSessionLocal(inSession("a")).permissionMode).toBe("normal");
  expect(settings.readSessionLocal(settings.newChat())).toEqual({
    workspaceRoot: "/home/lin/work",
    permissionMode: "auto",
  });
  settings.beginMemberScope({ personId: "chen", organizationId: "qingyu" });
  expect(settings.readSessionLocal(inSession("a"))).toEqual(empty);
  expect(settings.readSessionLocal(settings.newChat())).toEqual(empty);
});

test.each(["{", "[]", '{"bySession":{"a":"x"}}', '{"bySession":{"a":{"workspaceRoot":7}}}'])(
  "a damaged entry reads as no settings: %s",
  async (text) => {
    localStorage.setItem(`${KEY}:lin:qingyu`, text);
    const { readSessionLocal } = await start();
    expect(readSessionLocal(inSession("a"))).toEqual(empty);
  },
);

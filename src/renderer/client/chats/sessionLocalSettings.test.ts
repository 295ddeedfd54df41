// @vitest-environment happy-dom
import { beforeEach, expect, test } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { refreshDesktopAuth } from "../session/auth";
import { writeStoredUserProfile } from "../session/profile";
import {
  promotePaneLocalToSession,
  pruneSessionLocalEntries,
  readSessionLocal,
  removeSessionLocalEntry,
  type SessionLocalEntry,
  writeSessionLocal,
} from "./sessionLocalSettings";

const KEY = "zavik.desktop.sessionLocal";
const host = installTestHost();
const draft = { paneId: "pane-1", sessionId: null };
const inSession = (sessionId: string) => ({ paneId: "pane-1", sessionId });

async function workIn(organizationId: string, person = "linyue") {
  const profile = { id: person, email: "", displayName: null, avatarUrl: null };
  writeStoredUserProfile({ ...profile, organizationName: null, organizations: [] });
  host.stored.set("zavik.desktop.accessToken", "token");
  host.stored.set("zavik.desktop.organizationId", organizationId);
  await refreshDesktopAuth();
}

const storedSessions = () => Object.keys(JSON.parse(localStorage.getItem(KEY) ?? "{}").bySession);

beforeEach(async () => {
  localStorage.clear();
  await workIn("qingyu");
});

test.each([
  {
    root: "/home/lin/work",
    mode: null,
    taken: { workspaceRoot: "/home/lin/work", permissionMode: "auto" },
  },
  { root: null, mode: "default", taken: { workspaceRoot: null, permissionMode: "normal" } },
  { root: null, mode: "trusted_workspace", taken: null },
])("earlier settings for all chats go to the first chat: $root, $mode", ({ root, mode, taken }) => {
  if (root) localStorage.setItem("zavik.desktop.workspaceRoot", root);
  if (mode) localStorage.setItem("zavik.desktop.permissionMode", mode);
  const empty = { workspaceRoot: null, permissionMode: "auto" };
  expect(readSessionLocal(inSession("a"))).toEqual(taken ?? empty);
  expect(readSessionLocal(inSession("b"))).toEqual(empty);
  expect(readSessionLocal(inSession("a"))).toMatchObject(taken ?? empty);
});

test.each<[Partial<SessionLocalEntry>, Partial<SessionLocalEntry>, SessionLocalEntry]>([
  [{ permissionMode: "normal" }, {}, { workspaceRoot: null, permissionMode: "normal" }],
  [{}, { permissionMode: "normal" }, { workspaceRoot: null, permissionMode: "normal" }],
  [
    { workspaceRoot: "/a" },
    { workspaceRoot: "/b" },
    { workspaceRoot: "/a", permissionMode: "auto" },
  ],
])("a new session keeps what was chosen before it: %o over %o", (chosen, before, kept) => {
  writeSessionLocal(draft, chosen);
  writeSessionLocal(inSession("a"), before);
  expect(promotePaneLocalToSession("pane-1", "a")).toEqual(kept);
  expect(readSessionLocal(inSession("a"))).toMatchObject(kept);
  expect(readSessionLocal(draft)).toEqual({ workspaceRoot: null, permissionMode: "auto" });
});

test("only a complete list drops settings, and only those of its own user and organisation", async () => {
  localStorage.setItem(KEY, JSON.stringify({ bySession: { early: {}, unknown: {} } }));
  writeSessionLocal(inSession("a"), { permissionMode: "normal" });
  writeSessionLocal(inSession("b"), { permissionMode: "normal" });
  await workIn("harbor");
  writeSessionLocal(inSession("c"), { permissionMode: "normal" });

  pruneSessionLocalEntries(["early"], { listComplete: false, organizationId: "qingyu" });
  pruneSessionLocalEntries([], { listComplete: true, organizationId: "harbor" });
  await workIn("qingyu", "chenmo");
  pruneSessionLocalEntries([], { listComplete: true, organizationId: "qingyu" });
  expect(storedSessions()).toEqual(["early", "unknown", "a", "b"]);
  await workIn("qingyu");
  pruneSessionLocalEntries(["b"], { listComplete: true, organizationId: "qingyu" });
  expect(storedSessions()).toEqual(["unknown", "b"]);
  removeSessionLocalEntry(" b ");
  expect(storedSessions()).toEqual(["unknown"]);
});

test.each(["{", "[]", '{"bySession":{"a":"x"}}', '{"bySession":{"a":{"workspaceRoot":7}}}'])(
  "a damaged entry reads as no settings: %s",
  (text) => {
    localStorage.setItem(KEY, text);
    expect(readSessionLocal(inSession("a"))).toEqual({
      workspaceRoot: null,
      permissionMode: "auto",
    });
  },
);

import { expect, test } from "vitest";
import { setSessionPermissionMode } from "./permissions/permissions";
import {
  borrowedFolder,
  learnSettings,
  resolveWorkspace,
  setWorkspaceRoot,
  startSession,
  stopSession,
} from "./sessionSlots";

test("a chat without a folder borrows one, but never a looser mode", () => {
  const elsewhere = { workspaceRoot: "/elsewhere", permissionMode: "normal" } as const;
  learnSettings("not in view", elsewhere);
  expect(resolveWorkspace("not in view")).toEqual(elsewhere);
  expect(resolveWorkspace("guest")).toEqual({ workspaceRoot: null, permissionMode: "auto" });
  startSession("strict");
  setWorkspaceRoot("strict", "/strict");
  setSessionPermissionMode("strict", "normal");
  startSession("free");
  setWorkspaceRoot("free", "/free");

  expect(resolveWorkspace("free")).toEqual({ workspaceRoot: "/free", permissionMode: "auto" });
  expect(resolveWorkspace("guest")).toEqual({ workspaceRoot: "/strict", permissionMode: "normal" });
  startSession("strict");
  expect(stopSession("strict")).toBe(false);
  expect(resolveWorkspace("guest").workspaceRoot).toBe("/strict");
  stopSession("strict");
  expect(resolveWorkspace("guest")).toEqual({ workspaceRoot: "/free", permissionMode: "auto" });
  setSessionPermissionMode("guest", "normal");
  expect(resolveWorkspace("guest")).toEqual({ workspaceRoot: "/free", permissionMode: "normal" });
  // A chat that is not in view any more keeps its own folder.
  expect(resolveWorkspace("strict").workspaceRoot).toBe("/strict");
  expect(stopSession("free")).toBe(true);
  expect(resolveWorkspace("guest").workspaceRoot).toBeNull();
  setWorkspaceRoot("free", "/free");
  expect(resolveWorkspace("guest").workspaceRoot).toBeNull();
  startSession(null);
  setWorkspaceRoot(null, "/outside all chats");
  expect(resolveWorkspace("guest").workspaceRoot).toBe("/outside all chats");
  expect(["guest", "free"].map(borrowedFolder)).toEqual(["/outside all chats", undefined]);
});

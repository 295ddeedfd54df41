import { useEffect, useState } from "react";
import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { useSessionLocal, writeSessionLocal } from "@/renderer/client/chats/sessionLocalSettings";
import {
  clearDesktopWorkspaceRoot,
  selectWorkspaceRoot,
  setDesktopWorkspaceRoot,
} from "@/renderer/client/chats/workspaceRoot";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { serveChat } from "../desktopHost";

/** What the chat of a pane may do on this computer, and how the user changes that. */
export function usePaneSettings(paneId: string, sessionId: string | null) {
  const scope = { paneId, sessionId };
  const settings = useSessionLocal(scope);
  const [isPicking, setPicking] = useState(false);

  async function pickWorkspace() {
    setPicking(true);
    const member = memberSignal();
    try {
      const workspaceRoot = await selectWorkspaceRoot();
      if (workspaceRoot && !member.aborted) writeSessionLocal(scope, { workspaceRoot });
    } finally {
      setPicking(false);
    }
  }

  return {
    ...settings,
    isPicking,
    pickWorkspace,
    clearWorkspace: () => writeSessionLocal(scope, { workspaceRoot: null }),
    setPermissionMode: (permissionMode: DesktopPermissionMode) =>
      writeSessionLocal(scope, { permissionMode }),
  };
}

interface ShownChat {
  paneId: string;
  sessionId: string | null;
  isFocused: boolean;
  workspaceRoot: string | null;
}

/** Tells the host which chats are shown, and which of them the user looks at. */
export function usePaneHost({ paneId, sessionId, isFocused, workspaceRoot }: ShownChat) {
  useEffect(() => serveChat({ paneId, sessionId }), [paneId, sessionId]);

  useEffect(() => {
    if (isFocused) void window.api?.localExecutor.setFocusedSession({ sessionId });
  }, [isFocused, sessionId]);

  useEffect(() => {
    if (!isFocused) return;
    const owner = `${paneId}:${sessionId ?? "draft"}`;
    setDesktopWorkspaceRoot(workspaceRoot, owner);
    return () => clearDesktopWorkspaceRoot(owner);
  }, [isFocused, paneId, sessionId, workspaceRoot]);
}

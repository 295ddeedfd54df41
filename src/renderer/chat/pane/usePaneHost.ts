import { useEffect, useState } from "react";
import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import {
  changeSettings,
  choosePermissionMode,
  useSettings,
} from "@/renderer/client/chats/chatSettings";
import {
  clearDesktopWorkspaceRoot,
  selectWorkspaceRoot,
  setDesktopWorkspaceRoot,
} from "@/renderer/client/chats/workspaceRoot";
import { memberSignal } from "@/renderer/client/session/memberScope";
import { serveChat } from "../desktopHost";

/** What the chat of a pane may do on this computer, and how the user changes that. */
export function usePaneSettings(chatId: string) {
  const settings = useSettings(chatId);
  const [isPicking, setPicking] = useState(false);

  async function pickWorkspace() {
    setPicking(true);
    const member = memberSignal();
    try {
      const workspaceRoot = await selectWorkspaceRoot();
      if (workspaceRoot && !member.aborted) changeSettings(chatId, { workspaceRoot });
    } finally {
      setPicking(false);
    }
  }

  return {
    ...settings,
    isPicking,
    pickWorkspace,
    clearWorkspace: () => changeSettings(chatId, { workspaceRoot: null }),
    setPermissionMode: (permissionMode: DesktopPermissionMode) =>
      choosePermissionMode(chatId, permissionMode),
  };
}

interface ShownChat {
  paneId: string;
  chatId: string;
  sessionId: string | null;
  isFocused: boolean;
  workspaceRoot: string | null;
}

/** Tells the host which chats are shown, and which of them the user looks at. */
export function usePaneHost({ paneId, chatId, sessionId, isFocused, workspaceRoot }: ShownChat) {
  useEffect(() => serveChat(chatId, sessionId), [chatId, sessionId]);

  useEffect(() => {
    if (isFocused) void window.api?.localExecutor.setFocusedSession({ sessionId });
  }, [isFocused, sessionId]);

  useEffect(() => {
    if (!isFocused) return;
    setDesktopWorkspaceRoot(workspaceRoot, paneId);
    return () => clearDesktopWorkspaceRoot(paneId);
  }, [isFocused, paneId, workspaceRoot]);
}

import { useEffect } from "react";
import {
  clearDesktopWorkspaceRoot,
  setDesktopWorkspaceRoot,
} from "@/renderer/client/chats/workspaceRoot";
import { serveChat } from "../desktopHost";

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

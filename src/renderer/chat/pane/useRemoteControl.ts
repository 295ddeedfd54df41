import { useState } from "react";
import {
  type ChatSessionSummary,
  patchChatSessionRemoteControl,
  sessionRemoteControlEnabled,
} from "@/renderer/client/chats/chatSessions";
import { getDesktopAgentSessionsState } from "@/renderer/client/chats/chatSessionsStore";
import { zavikConfig } from "@/renderer/client/config";
import { desktopAuth } from "@/renderer/client/session/auth";

/**
 * Whether other devices may use this computer in a session. The switch moves at once, and follows
 * the session again as soon as that has been read anew: others can change it, too.
 */
export function useRemoteControl(session: ChatSessionSummary | undefined) {
  const [wish, setWish] = useState<{ session: ChatSessionSummary; enabled: boolean } | null>(null);
  const [busy, setBusy] = useState(false);

  async function change(enabled: boolean) {
    if (!session) return;
    setWish({ session, enabled });
    setBusy(true);
    try {
      const auth = await desktopAuth();
      if (!auth) throw new Error("Not authenticated");
      await patchChatSessionRemoteControl(zavikConfig.apiBaseUrl, session.id, enabled, auth);
      getDesktopAgentSessionsState().requestReload();
    } catch {
      setWish(null);
    } finally {
      setBusy(false);
    }
  }

  const isWished = busy ? wish?.session.id === session?.id : wish?.session === session;
  const enabled = wish && isWished ? wish.enabled : sessionRemoteControlEnabled(session);
  return { busy, change, enabled };
}

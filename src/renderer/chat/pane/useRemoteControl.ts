import {
  type ChatSessionSummary,
  patchChatSessionRemoteControl,
  sessionRemoteControlEnabled,
} from "@/renderer/client/chats/chatSessions";
import { chatSessions } from "@/renderer/client/chats/chatSessionsStore";
import { useAction } from "@/renderer/kit/action";

/** Whether other devices may use this computer in a session. */
export function useRemoteControl(session: ChatSessionSummary | undefined) {
  const { isBusy, run } = useAction<string>();
  const id = session?.id ?? "";

  const change = (remoteControlEnabled: boolean) =>
    run(
      () =>
        chatSessions.change(
          (sessions) =>
            sessions.map((each) => (each.id === id ? { ...each, remoteControlEnabled } : each)),
          () => patchChatSessionRemoteControl(id, remoteControlEnabled),
        ),
      id,
    );

  return { busy: isBusy(id), change, enabled: sessionRemoteControlEnabled(session) };
}

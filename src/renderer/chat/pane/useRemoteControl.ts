import {
  type ChatSessionSummary,
  patchChatSessionRemoteControl,
  sessionRemoteControlEnabled,
} from "@/renderer/client/chats/chatSessions";
import { chatSessions } from "@/renderer/client/chats/chatSessionsStore";
import { carryOut } from "@/renderer/client/orders";
import { useAction } from "@/renderer/kit/action";

/** Whether other devices may use this computer in a session. */
export function useRemoteControl(session: ChatSessionSummary | undefined) {
  const { isBusy, run } = useAction<string>();
  const id = session?.id ?? "";

  function change(remoteControlEnabled: boolean) {
    const send = () => patchChatSessionRemoteControl(id, remoteControlEnabled);
    return run(
      () =>
        chatSessions.change(
          (sessions) =>
            sessions.map((each) => (each.id === id ? { ...each, remoteControlEnabled } : each)),
          () => carryOut(send, send),
        ),
      id,
    );
  }

  return { busy: isBusy(id), change, enabled: sessionRemoteControlEnabled(session) };
}

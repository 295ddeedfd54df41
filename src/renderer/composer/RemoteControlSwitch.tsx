import {
  type ChatSessionSummary,
  patchChatSessionRemoteControl,
  sessionRemoteControlEnabled,
} from "@/renderer/client/chats/chatSessions";
import { chatSessions } from "@/renderer/client/chats/chatSessionsStore";
import { carryOut } from "@/renderer/client/orders";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Label } from "@/renderer/kit/Label";
import { Switch } from "@/renderer/kit/Switch";

interface RemoteControlSwitchProps {
  session: ChatSessionSummary;
  disabled: boolean;
}

/** Whether other devices may use this computer in a session. */
export function RemoteControlSwitch({ session, disabled }: RemoteControlSwitchProps) {
  const text = getAgentChatUiMessages(useLocale().locale);
  const { isBusy, run } = useAction<string>();
  const { id } = session;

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

  return (
    <Label title={text.sessionRemoteControlTitle} className="gap-1.5 font-normal">
      {text.sessionRemoteControlLabel}
      <Switch
        size="sm"
        aria-label={text.sessionRemoteControlTitle}
        checked={sessionRemoteControlEnabled(session)}
        disabled={disabled || isBusy(id)}
        onCheckedChange={change}
      />
    </Label>
  );
}

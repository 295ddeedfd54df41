import { useEffect } from "react";
import { useFocusedChatId } from "@/renderer/chat/workspace/splitLayout";
import { useChat } from "@/renderer/client/chats/chatRecords";
import { changeSettings, settingsOf, tellHost } from "@/renderer/client/chats/chatSettings";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Choices } from "./Choices";
import { SettingsGroup, SettingsRow } from "./SettingsGroup";

/** When agents ask before they act on this computer, for the chat pane that has the focus. */
export function DesktopPermissionSettings() {
  const text = getDesktopShellMessages(useLocale().locale);
  const chatId = useFocusedChatId();
  const { permissionMode } = useChat(chatId, settingsOf);
  // It may have missed the latest choice.
  useEffect(() => tellHost(chatId), [chatId]);
  return (
    <SettingsGroup title={text.settingsPermission}>
      <SettingsRow label={text.settingsPermissionMode}>
        <Choices
          compact
          name={text.settingsPermissionMode}
          value={permissionMode}
          onChoose={(mode) => changeSettings(chatId, { permissionMode: mode })}
          choices={[
            {
              value: "normal",
              label: text.settingsPermissionNormal,
              description: text.settingsPermissionNormalDesc,
            },
            {
              value: "auto",
              label: text.settingsPermissionAuto,
              description: text.settingsPermissionAutoDesc,
            },
          ]}
        />
      </SettingsRow>
    </SettingsGroup>
  );
}

import { useEffect } from "react";
import { type DesktopPermissionMode, PERMISSION_MODES } from "@/bridge/permissionMode";
import { useFocusedChatId } from "@/renderer/chat/workspace/splitLayout";
import { choosePermissionMode, tellHost, useSettings } from "@/renderer/client/chats/chatSettings";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Choices } from "./Choices";
import { SettingsGroup, SettingsRow } from "./SettingsGroup";

/** When agents ask before they act on this computer. Other chats that have begun keep their mode. */
export function DesktopPermissionSettings() {
  const text = getDesktopShellMessages(useLocale().locale);
  const chatId = useFocusedChatId();
  const { permissionMode } = useSettings(chatId);
  // It may have missed the latest choice.
  useEffect(() => tellHost(chatId), [chatId]);
  const choices = {
    normal: {
      label: text.settingsPermissionNormal,
      description: text.settingsPermissionNormalDesc,
    },
    auto: { label: text.settingsPermissionAuto, description: text.settingsPermissionAutoDesc },
  } satisfies Record<DesktopPermissionMode, object>;
  return (
    <SettingsGroup
      title={text.settingsPermission}
      action={<span className="text-muted-foreground text-xs">{text.settingsPermissionScope}</span>}
    >
      <SettingsRow label={text.settingsPermissionMode}>
        <Choices<DesktopPermissionMode>
          compact
          name={text.settingsPermissionMode}
          value={permissionMode}
          onChoose={(chosen) => choosePermissionMode(chatId, chosen)}
          choices={PERMISSION_MODES.map((value) => ({
            value,
            ...choices[value],
            // What the chosen one means stands below.
            ...(value === permissionMode && { description: undefined }),
          }))}
        />
      </SettingsRow>
      <p className="px-4 py-3 text-muted-foreground text-xs">
        {choices[permissionMode].description}
      </p>
    </SettingsGroup>
  );
}

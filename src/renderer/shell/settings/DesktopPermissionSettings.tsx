import { useEffect, useState } from "react";
import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { getFocusedSessionId, useAgentSplitLayout } from "@/renderer/chat/workspace/splitLayout";
import {
  readSessionLocal,
  type SessionLocalScope,
  syncSessionLocalToMain,
  writeSessionLocal,
} from "@/renderer/client/chats/sessionLocalSettings";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Choices } from "./Choices";
import { SettingsGroup, SettingsRow } from "./SettingsGroup";

/** The choice is stored first, so what the host has missed reaches it with the next one. */
function tellHost(scope: SessionLocalScope) {
  syncSessionLocalToMain(scope).catch((error) =>
    console.warn("[settings] permission mode not passed on", error),
  );
}

function PermissionMode({ paneId, sessionId }: SessionLocalScope) {
  const text = getDesktopShellMessages(useLocale().locale);
  const [mode, setMode] = useState(() => readSessionLocal({ paneId, sessionId }).permissionMode);
  useEffect(() => tellHost({ paneId, sessionId }), [paneId, sessionId]);

  function choose(permissionMode: DesktopPermissionMode) {
    setMode(permissionMode);
    writeSessionLocal({ paneId, sessionId }, { permissionMode });
    tellHost({ paneId, sessionId });
  }

  return (
    <Choices
      compact
      name={text.settingsPermissionMode}
      value={mode}
      onChoose={choose}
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
  );
}

/** When agents ask before they act on this computer, for the chat pane that has the focus. */
export function DesktopPermissionSettings() {
  const text = getDesktopShellMessages(useLocale().locale);
  const paneId = useAgentSplitLayout((state) => state.focusedPaneId);
  const sessionId = useAgentSplitLayout(getFocusedSessionId);
  return (
    <SettingsGroup title={text.settingsPermission}>
      <SettingsRow label={text.settingsPermissionMode}>
        <PermissionMode key={`${paneId}:${sessionId}`} paneId={paneId} sessionId={sessionId} />
      </SettingsRow>
    </SettingsGroup>
  );
}

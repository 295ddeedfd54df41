import { Hand, Zap } from "lucide-react";
import { type DesktopPermissionMode, PERMISSION_MODES } from "@/bridge/permissionMode";
import { choosePermissionMode, useSettings } from "@/renderer/client/chats/chatSettings";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Segment, Segmented } from "@/renderer/kit/Segmented";
import { Tooltip } from "@/renderer/kit/Tooltip";

/** How often the agent has to ask before it works on this computer. */
export function PermissionModeSwitcher({ chatId }: { chatId: string }) {
  const { permissionMode } = useSettings(chatId);
  const text = getDesktopAgentMessages(useLocale().locale);
  const choices = {
    normal: {
      icon: Hand,
      label: text.workspacePermissionNormal,
      description: text.workspacePermissionNormalDesc,
    },
    auto: {
      icon: Zap,
      label: text.workspacePermissionAuto,
      description: text.workspacePermissionAutoDesc,
    },
  } satisfies Record<DesktopPermissionMode, object>;
  return (
    <Segmented<DesktopPermissionMode>
      aria-label={text.workspacePermissionLabel}
      value={permissionMode}
      className="shrink-0"
      onValueChange={(mode) => choosePermissionMode(chatId, mode)}
    >
      {PERMISSION_MODES.map((mode) => {
        const { icon: Icon, label, description } = choices[mode];
        return (
          <Tooltip key={mode} text={description}>
            <Segment value={mode} aria-label={label} className="@max-[460px]:px-1.75">
              <Icon aria-hidden className="size-3 stroke-2" />
              <span className="@max-[460px]:hidden">{label}</span>
            </Segment>
          </Tooltip>
        );
      })}
    </Segmented>
  );
}

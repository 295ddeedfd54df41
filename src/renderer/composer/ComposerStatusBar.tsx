import { Cpu, SquareTerminal } from "lucide-react";
import { workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { Label } from "@/renderer/kit/Label";
import { Switch } from "@/renderer/kit/Switch";
import type { DesktopComposerProps } from "./DesktopComposer";
import { DeviceChip } from "./DeviceChip";
import { formatExecutionWorldLine } from "./executionWorld";
import { WorkspaceChip } from "./WorkspaceChip";

/**
 * Where the agent's tools run: the device, whether others may use it, and the folder. Where room is
 * short the sentence gives way first, then the folder's name, then the device's.
 */
export function ComposerStatusBar(props: DesktopComposerProps) {
  const { isStreaming, workspaceRoot, localCliMode, boundHostOffline } = props;
  const { locale } = useLocale();
  const text = getDesktopAgentMessages(locale);
  const chatText = getAgentChatUiMessages(locale);
  const providerLabel = props.localCliProviderLabel?.trim();
  const model = props.localCliModel?.trim();
  const world = formatExecutionWorldLine(text, {
    localCliSession: localCliMode,
    hostOnline: !boundHostOffline,
    providerLabel: providerLabel ?? null,
    workspaceLabel: workspaceRoot && workspaceRootBasename(workspaceRoot),
  });

  return (
    <fieldset
      aria-label={text.composerStatusAria}
      className={cn(
        "flex min-h-7.5 min-w-0 items-center gap-x-3.5 whitespace-nowrap px-3.5 text-muted-foreground text-xs @max-[330px]:flex-wrap @max-[330px]:py-1 @max-[510px]:gap-x-2 @max-[510px]:px-2",
        localCliMode && "@max-[460px]:flex-wrap @max-[460px]:py-1",
      )}
    >
      <span
        title={world}
        className={cn(
          "min-w-[2.5em] max-w-max flex-1 truncate",
          // The coding agent and its folder have their own places here.
          localCliMode && "@max-[620px]:sr-only",
        )}
      >
        {world}
      </span>
      <DeviceChip boundHostLabel={props.boundHostLabel} offline={boundHostOffline} />
      {props.showRemoteControlSwitch && (
        <Label title={chatText.sessionRemoteControlTitle} className="gap-1.5 font-normal">
          {chatText.sessionRemoteControlLabel}
          <Switch
            size="sm"
            aria-label={chatText.sessionRemoteControlTitle}
            checked={props.remoteControlEnabled}
            disabled={isStreaming || props.remoteControlBusy}
            onCheckedChange={props.onRemoteControlChange}
          />
        </Label>
      )}
      <WorkspaceChip
        root={workspaceRoot}
        busy={props.workspaceBusy}
        disabled={isStreaming || localCliMode}
        onPick={props.onPickWorkspace}
        onClear={props.onClearWorkspace}
      />
      {localCliMode && providerLabel && (
        <span title={providerLabel} className="flex items-center gap-1.5">
          <SquareTerminal aria-hidden className="size-3.5" />
          {providerLabel}
        </span>
      )}
      {localCliMode && model && (
        <span title={model} className="flex min-w-0 items-center gap-1.5">
          <Cpu aria-hidden className="size-3.5" />
          <span className="truncate">{model}</span>
        </span>
      )}
    </fieldset>
  );
}

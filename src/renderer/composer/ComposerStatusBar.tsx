import { Cpu, SquareTerminal } from "lucide-react";
import { sessionOf, useChat } from "@/renderer/client/chats/chatRecords";
import { useSessionSummary } from "@/renderer/client/chats/chatSessionsStore";
import { useSettings } from "@/renderer/client/chats/chatSettings";
import { workspaceRootBasename } from "@/renderer/client/chats/workspaceRoot";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { DeviceChip } from "./DeviceChip";
import { formatExecutionWorldLine } from "./executionWorld";
import { RemoteControlSwitch } from "./RemoteControlSwitch";
import { WorkspaceChip } from "./WorkspaceChip";

/** A coding agent that answers: with it there are no models, connections or attachments. */
export interface AnsweringCodingAgent {
  name: string | null;
  model: string | null;
  workspaceRoot: string | null;
}

interface ComposerStatusBarProps {
  chatId: string;
  codingAgent: AnsweringCodingAgent | null;
  isHostOffline: boolean;
  isStreaming: boolean;
}

/**
 * Where the agent's tools run: the device, whether others may use it, and the folder. Where room is
 * short the sentence gives way first, then the folder's name, then the device's.
 */
export function ComposerStatusBar(props: ComposerStatusBarProps) {
  const { chatId, codingAgent, isHostOffline, isStreaming } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const session = useSessionSummary(useChat(chatId, sessionOf));
  const settings = useSettings(chatId);
  const { workspaceRoot } = codingAgent ?? settings;
  const providerLabel = codingAgent?.name?.trim();
  const model = codingAgent?.model?.trim();
  const world = formatExecutionWorldLine(text, {
    localCliSession: codingAgent !== null,
    hostOnline: !isHostOffline,
    providerLabel: providerLabel ?? null,
    workspaceLabel: workspaceRoot && workspaceRootBasename(workspaceRoot),
  });

  return (
    <fieldset
      aria-label={text.composerStatusAria}
      className={cn(
        "flex min-h-7.5 min-w-0 items-center gap-x-3.5 whitespace-nowrap px-3.5 text-muted-foreground text-xs @max-[330px]:flex-wrap @max-[330px]:py-1 @max-[510px]:gap-x-2 @max-[510px]:px-2",
        codingAgent && "@max-[460px]:flex-wrap @max-[460px]:py-1",
      )}
    >
      <span
        title={world}
        className={cn(
          "min-w-[2.5em] max-w-max flex-1 truncate",
          // The coding agent and its folder have their own places here.
          codingAgent && "@max-[620px]:sr-only",
        )}
      >
        {world}
      </span>
      <DeviceChip boundHostLabel={session?.boundHost?.displayName} offline={isHostOffline} />
      {session?.boundHostId && <RemoteControlSwitch session={session} disabled={isStreaming} />}
      <WorkspaceChip
        chatId={chatId}
        root={workspaceRoot}
        disabled={isStreaming || codingAgent !== null}
      />
      {providerLabel && (
        <span title={providerLabel} className="flex items-center gap-1.5">
          <SquareTerminal aria-hidden className="size-3.5" />
          {providerLabel}
        </span>
      )}
      {model && (
        <span title={model} className="flex min-w-0 items-center gap-1.5">
          <Cpu aria-hidden className="size-3.5" />
          <span className="truncate">{model}</span>
        </span>
      )}
    </fieldset>
  );
}

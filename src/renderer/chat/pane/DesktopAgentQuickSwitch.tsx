import { type RefObject, useEffect, useState } from "react";
import type { QuickSwitchAgent } from "@/renderer/client/chats/agentBootstrap";
import { DesktopAgentAvatar } from "@/renderer/client/pictures/DesktopAgentAvatar";
import type { DesktopComposerHandle } from "@/renderer/composer/DesktopComposer";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { LongList } from "@/renderer/kit/LongList";
import { Select, SelectContent, SelectItem, SelectTrigger } from "@/renderer/kit/Select";
import { Tooltip } from "@/renderer/kit/Tooltip";
import { LocalCliConnectorBadge } from "./LocalCliConnectorBadge";

interface DesktopAgentQuickSwitchProps {
  agents: QuickSwitchAgent[];
  currentAgentId: string | null;
  composer: RefObject<DesktopComposerHandle | null>;
  onChoose(agentId: string): void;
}

/** Shows who answers in a pane, and begins a new chat with somebody else. */
export function DesktopAgentQuickSwitch(props: DesktopAgentQuickSwitchProps) {
  const { agents, currentAgentId, composer, onChoose } = props;
  const text = getAgentChatUiMessages(useLocale().locale);
  const current = agents.find(({ id }) => id === currentAgentId) ?? agents[0];
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    // A closed list would take what is typed next for another choice.
    if (isOpen) return () => composer.current?.focus();
  }, [isOpen, composer]);

  return (
    <Select
      value={currentAgentId}
      onValueChange={(id) => id && onChoose(id)}
      open={isOpen}
      onOpenChange={setOpen}
    >
      <Tooltip text={text.agentQuickSwitchAriaLabel}>
        <SelectTrigger
          aria-label={text.agentQuickSwitchAriaLabel}
          className="h-8 gap-1 rounded-full border-transparent pr-1.5 pl-0.5 shadow-none hover:bg-muted sm:h-8 [&>svg]:size-3.5 [&[data-popup-open]>svg]:rotate-180 @max-[180px]:pr-0.5 @max-[180px]:[&>svg]:hidden"
        >
          <DesktopAgentAvatar subject={current ?? { name: "" }} />
        </SelectTrigger>
      </Tooltip>
      <SelectContent
        align="end"
        alignItemWithTrigger={false}
        finalFocus={false}
        aria-label={text.agentQuickSwitchPopoverTitle}
        className="max-h-[min(16rem,50vh)]"
      >
        <LongList rows={agents} current={current}>
          {(agent) => (
            <SelectItem key={agent.id} value={agent.id}>
              <DesktopAgentAvatar subject={agent} size="sm" />
              <span className="truncate">{agent.name}</span>
              <LocalCliConnectorBadge {...agent} />
            </SelectItem>
          )}
        </LongList>
      </SelectContent>
    </Select>
  );
}

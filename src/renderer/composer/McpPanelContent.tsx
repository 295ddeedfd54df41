import type { McpConnection } from "@/renderer/client/chats/agentBootstrap";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { cn } from "@/renderer/kit/classes";
import { Label } from "@/renderer/kit/Label";
import { LongList } from "@/renderer/kit/LongList";
import { summarizeDesktopMcpPicker } from "./mcpPicker";
import { panelHintClasses, panelRowClasses } from "./panelClasses";

interface McpPanelContentProps {
  connections: readonly McpConnection[];
  selectedIds: readonly string[];
  /** The agent brings some of its own. */
  canRestore: boolean;
  disabled: boolean;
  /** Null for those that the agent brings. */
  onChoose(ids: string[] | null): void;
}

export function McpPanelContent(props: McpPanelContentProps) {
  const { connections, selectedIds, canRestore, disabled, onChoose } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const summary = summarizeDesktopMcpPicker(connections, selectedIds);
  if (summary.totalCount === 0) return <p className={panelHintClasses}>{text.mcpEmptyWebHint}</p>;

  return (
    <>
      <div className="flex h-6 items-center justify-between px-2 text-muted-foreground text-xs">
        {formatDesktopAgentMessage(text.mcpSelectedSummary, {
          selected: summary.selectedCount,
          total: summary.totalCount,
        })}
        {canRestore && (
          <Button
            variant="link"
            size="xs"
            className="px-0"
            disabled={disabled}
            onClick={() => onChoose(null)}
          >
            {text.mcpRestoreDefault}
          </Button>
        )}
      </div>
      <ul>
        <LongList rows={summary.visible}>
          {({ id, label }) => (
            <li key={id}>
              <Label className={cn(panelRowClasses, "font-normal [&_svg]:text-primary-foreground")}>
                <Checkbox
                  checked={selectedIds.includes(id)}
                  disabled={disabled}
                  onCheckedChange={(isChosen) =>
                    onChoose(
                      isChosen ? [...selectedIds, id] : selectedIds.filter((one) => one !== id),
                    )
                  }
                />
                <span className="truncate">{label}</span>
              </Label>
            </li>
          )}
        </LongList>
      </ul>
    </>
  );
}

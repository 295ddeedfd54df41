import type { McpConnection } from "@/renderer/client/chats/agentBootstrap";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { Checkbox } from "@/renderer/kit/Checkbox";
import { cn } from "@/renderer/kit/classes";
import { Label } from "@/renderer/kit/Label";
import { useAgentComposerStore } from "./composerSelections";
import { summarizeDesktopMcpPicker } from "./mcpPicker";
import { panelHintClasses, panelRowClasses } from "./panelClasses";

interface McpPanelContentProps {
  connections: readonly McpConnection[];
  selectedIds: readonly string[];
  /** What the agent begins with; without any there is nothing to go back to. */
  baselineIds: readonly string[];
  disabled: boolean;
  onRestore(): void;
}

export function McpPanelContent(props: McpPanelContentProps) {
  const { connections, selectedIds, baselineIds, disabled, onRestore } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const { toggleMcpConnection } = useAgentComposerStore();
  const summary = summarizeDesktopMcpPicker(connections, selectedIds);
  if (summary.totalCount === 0) return <p className={panelHintClasses}>{text.mcpEmptyWebHint}</p>;

  return (
    <>
      <div className="flex h-6 items-center justify-between px-2 text-muted-foreground text-xs">
        {formatDesktopAgentMessage(text.mcpSelectedSummary, {
          selected: summary.selectedCount,
          total: summary.totalCount,
        })}
        {baselineIds.length > 0 && (
          <Button variant="link" size="xs" className="px-0" disabled={disabled} onClick={onRestore}>
            {text.mcpRestoreDefault}
          </Button>
        )}
      </div>
      {summary.visible.map(({ id, label }) => (
        <Label
          key={id}
          className={cn(panelRowClasses, "font-normal [&_svg]:text-primary-foreground")}
        >
          <Checkbox
            checked={selectedIds.includes(id)}
            disabled={disabled}
            onCheckedChange={() => toggleMcpConnection(id)}
          />
          <span className="truncate">{label}</span>
        </Label>
      ))}
    </>
  );
}

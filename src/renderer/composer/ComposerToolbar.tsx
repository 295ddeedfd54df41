import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { useAgentComposerStore } from "./composerSelections";
import { McpPanelContent } from "./McpPanelContent";
import { ModelPanelContent } from "./ModelPanelContent";
import { seedDesktopMcpConnectionIds, summarizeDesktopMcpPicker } from "./mcpPicker";
import { PermissionModeSwitcher } from "./PermissionModeSwitcher";
import { ToolbarAnchor } from "./ToolbarAnchor";

interface ComposerToolbarProps {
  disabled: boolean;
  mcpBaselineIds: readonly string[];
  permissionMode: DesktopPermissionMode;
  onPermissionModeChange(mode: DesktopPermissionMode): void;
  onModelChosen(): void;
}

/** What the next turn is answered with, and what it may do. */
export function ComposerToolbar(props: ComposerToolbarProps) {
  const { disabled, mcpBaselineIds, permissionMode, onPermissionModeChange } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const selections = useAgentComposerStore();
  const { modelOptions, selectedModelId, mcpConnections, mcpConnectionIds } = selections;
  const model = modelOptions.find(({ id }) => id === selectedModelId);
  const noModel = modelOptions.length > 0 ? text.modelDefault : text.modelNone;
  // Until the agent has come, nobody knows whether there are any.
  const isKnown = selections.mcpAgentId !== null;
  const mcp = summarizeDesktopMcpPicker(mcpConnections, mcpConnectionIds);

  return (
    <>
      <ToolbarAnchor
        label={text.model}
        detail={isKnown ? (model?.name ?? noModel) : undefined}
        disabled={disabled}
        popoverTitle={text.selectModel}
      >
        {(close) => (
          <ModelPanelContent
            options={modelOptions}
            selectedId={selectedModelId}
            disabled={disabled}
            onSelect={(id) => {
              selections.setSelectedModelId(id);
              close();
              props.onModelChosen();
            }}
          />
        )}
      </ToolbarAnchor>
      <ToolbarAnchor
        label={text.mcp}
        badge={mcp.totalCount > 0 ? `${mcp.selectedCount}/${mcp.totalCount}` : undefined}
        badgeMuted={mcp.selectedCount === 0}
        disabled={disabled}
        popoverTitle={text.mcpConnectionsTitle}
      >
        {() => (
          <McpPanelContent
            connections={mcpConnections}
            selectedIds={mcpConnectionIds}
            baselineIds={mcpBaselineIds}
            disabled={disabled}
            onRestore={() =>
              selections.setMcpConnectionIds(
                seedDesktopMcpConnectionIds(mcpConnections, mcpBaselineIds),
              )
            }
          />
        )}
      </ToolbarAnchor>
      <PermissionModeSwitcher
        mode={permissionMode}
        disabled={disabled}
        onChange={onPermissionModeChange}
      />
    </>
  );
}

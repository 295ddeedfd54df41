import { changeChat } from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { useSelections } from "./composerSelections";
import { McpPanelContent } from "./McpPanelContent";
import { ModelPanelContent } from "./ModelPanelContent";
import { summarizeDesktopMcpPicker } from "./mcpPicker";
import { ToolbarAnchor } from "./ToolbarAnchor";

interface ComposerToolbarProps {
  chatId: string;
  disabled: boolean;
  onModelChosen(): void;
}

/** What the next turn is answered with. */
export function ComposerToolbar(props: ComposerToolbarProps) {
  const { chatId, disabled } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const { agent, modelOptions, modelId, mcpConnections, connectionIds } = useSelections(chatId);
  const model = modelOptions.find(({ id }) => id === modelId);
  const noModel = modelOptions.length > 0 ? text.modelDefault : text.modelNone;
  const mcp = summarizeDesktopMcpPicker(mcpConnections, connectionIds);

  return (
    <>
      <ToolbarAnchor
        label={text.model}
        // Until the agent has come, nobody knows whether there are any.
        detail={model?.name ?? (agent ? noModel : undefined)}
        disabled={disabled}
        popoverTitle={text.selectModel}
      >
        {(close) => (
          <ModelPanelContent
            options={modelOptions}
            selectedId={modelId}
            disabled={disabled}
            onSelect={(id) => {
              changeChat(chatId, { modelId: id });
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
            selectedIds={connectionIds}
            canRestore={agent !== null && agent.connectionIds.length > 0}
            disabled={disabled}
            onChoose={(chosen) => changeChat(chatId, { connectionIds: chosen })}
          />
        )}
      </ToolbarAnchor>
    </>
  );
}

import type { McpConnection } from "@/renderer/client/chats/agentBootstrap";

/** What the user can choose from: connections that are built in are always there. */
function visibleDesktopMcpPickerConnections(connections: readonly McpConnection[]) {
  return connections.filter(({ enabled, isBuiltin }) => enabled !== false && !isBuiltin);
}

export function summarizeDesktopMcpPicker(
  connections: readonly McpConnection[],
  selectedIds: readonly string[],
) {
  const visible = visibleDesktopMcpPickerConnections(connections);
  const selectedCount = selectedIds.filter((id) => visible.some((one) => one.id === id)).length;
  return { visible, selectedCount, totalCount: visible.length };
}

/** Those of the connections that can be chosen, in their own order. */
export function seedDesktopMcpConnectionIds(
  connections: readonly McpConnection[],
  connectionIds: readonly string[],
) {
  const visible = visibleDesktopMcpPickerConnections(connections);
  return connectionIds.filter((id) => visible.some((one) => one.id === id));
}

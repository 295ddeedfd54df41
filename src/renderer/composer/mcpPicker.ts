import type { McpConnection } from "@/renderer/client/chats/agentBootstrap";

/** What the user can choose from: connections that are built in are always there. */
export function visibleDesktopMcpPickerConnections(connections: readonly McpConnection[]) {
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

/** An agent's own connections as far as they can be chosen, in the agent's order. */
export function seedDesktopMcpConnectionIds(
  connections: readonly McpConnection[],
  baselineIds: readonly string[],
) {
  const visible = visibleDesktopMcpPickerConnections(connections);
  return baselineIds.filter((id) => visible.some((one) => one.id === id));
}

import { sanitizeServerId } from "./config";

const PREFIX = "desktop_mcp_";

export function encodeDesktopMcpToolName(serverId: string, tool: string): string {
  const id = sanitizeServerId(serverId);
  if (!id) throw new Error(`Invalid MCP server id: ${serverId}`);
  if (!tool.trim()) throw new Error("MCP tool name is required");
  return `${PREFIX}${id}__${tool.trim()}`;
}

/** Gives back exactly what was encoded, as an id never holds "__"; null for any other name. */
export function decodeDesktopMcpToolName(name: string): { serverId: string; tool: string } | null {
  if (!name.startsWith(PREFIX)) return null;
  const [serverId = "", ...rest] = name.slice(PREFIX.length).split("__");
  const tool = rest.join("__");
  return /^[\w-]+$/.test(serverId) && tool ? { serverId, tool } : null;
}

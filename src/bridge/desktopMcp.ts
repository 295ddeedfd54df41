/** The names by which agents call the tools of local servers. */
export const DESKTOP_MCP_TOOL_NAME_RE = /^desktop_mcp_[\w-]+__.+$/;

/** A tool of a local MCP server under the name that agents call it by. */
export interface DesktopMcpTool {
  name: string;
  description: string;
  /** JSON schema of the arguments. */
  parameters: Record<string, unknown>;
}

export interface DesktopMcpServerStatus {
  /** The server's name as it is written, when it is not used. */
  id: string;
  status: "starting" | "connected" | "disconnected" | "error";
  /** For the user's eyes only: the last words of a server may hold a key. */
  error?: string;
  /** Why an entry of the configuration is not used: it has an address, no usable name, no command. */
  unused?: "address" | "name" | "command";
  toolCount: number;
}

export interface DesktopMcpStatus {
  configPath: string;
  /** At least one server is connected. */
  ready: boolean;
  servers: DesktopMcpServerStatus[];
}

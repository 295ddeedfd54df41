/** A tool of a local MCP server under the name that agents call it by. */
export interface DesktopMcpTool {
  name: string;
  description: string;
  /** JSON schema of the arguments. */
  parameters: Record<string, unknown>;
}

export interface DesktopMcpServerStatus {
  id: string;
  status: "connected" | "disconnected" | "error";
  error?: string;
  toolCount: number;
}

export interface DesktopMcpStatus {
  configPath: string;
  /** At least one server is connected. */
  ready: boolean;
  servers: DesktopMcpServerStatus[];
}

import { web } from "../requests";
import { servicePath } from "../servicePaths";
import { recordOrNull, recordsOf } from "../serviceRecords";

interface McpTool {
  name: string;
  description?: string;
}

/** What is known of the tools that a connection offers. */
export type McpProbeState =
  | { status: "loading" }
  | { status: "ok"; toolCount: number; tools: McpTool[] }
  | { status: "error"; message: string };

const isText = (value: unknown): value is string => typeof value === "string" && value !== "";

function parseProbeTools(value: unknown): McpTool[] {
  return recordsOf(value).flatMap(({ name, description }) =>
    isText(name) ? [{ name, ...(isText(description) && { description }) }] : [],
  );
}

/** Asks a connection for its tools. That it can't be reached is an answer, too. */
export async function probeMcpConnection(connectionId: string): Promise<McpProbeState> {
  const path = servicePath`/api/admin/mcp-connections/${connectionId}/probe`;
  const reply = recordOrNull(await web.post(path));
  if (reply?.ok !== true) {
    return { status: "error", message: isText(reply?.error) ? reply.error : "连通失败" };
  }
  const tools = parseProbeTools(reply.tools);
  const { toolCount } = reply;
  return {
    status: "ok",
    tools,
    toolCount: typeof toolCount === "number" ? toolCount : tools.length,
  };
}

/** Only the web application can let agents use a connection while nobody is in the conversation. */
export async function setAgentMcpUnattended() {
  return { ok: false, error: "Desktop 暂不支持无人值守开关" };
}

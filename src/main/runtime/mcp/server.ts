import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { type Result, ResultSchema } from "@modelcontextprotocol/sdk/types.js";
import { z } from "zod";
import type { DesktopMcpTool } from "@/bridge/desktopMcp";
import type { DesktopMcpServerEntry } from "./config";
import { startServerProgram } from "./stdioTransport";
import { encodeDesktopMcpToolName } from "./toolNames";

export interface ConnectedMcpServer {
  tools: DesktopMcpTool[];
  /** Calls a tool by its name without the white space around it. */
  callTool: (tool: string, args: Record<string, unknown>, signal: AbortSignal) => Promise<Result>;
  /** Ends the server with everything that it has started. */
  close: () => Promise<void>;
}

/** Servers are forgiven everything but a tool without a name. */
const ToolListSchema = z.object({
  tools: z.array(
    z.object({
      name: z.string(),
      description: z.string().trim().catch(""),
      inputSchema: z.record(z.string(), z.unknown()).catch({ type: "object", properties: {} }),
    }),
  ),
});

/** Starts a server and learns its tools. One that fails at any of it is not left running. */
export async function connectServer(
  serverId: string,
  entry: DesktopMcpServerEntry,
): Promise<ConnectedMcpServer> {
  const transport = startServerProgram(entry);
  const client = new Client({ name: "zavik-desktop-mcp-host", version: "1.0.0" });
  try {
    await client.connect(transport);
    const { tools } = await client.request({ method: "tools/list" }, ToolListSchema);
    return {
      tools: tools.map(({ name, description, inputSchema }) => ({
        name: encodeDesktopMcpToolName(serverId, name),
        description: description || `MCP tool ${name} (${serverId})`,
        parameters: inputSchema,
      })),
      async callTool(tool, args, signal) {
        const name = tools.find((listed) => listed.name.trim() === tool)?.name ?? tool;
        // The client never stops to listen, so it gets a signal that lasts as long as the call.
        signal.throwIfAborted();
        const call = new AbortController();
        const cancel = () => call.abort();
        signal.addEventListener("abort", cancel);
        try {
          return await client.request(
            { method: "tools/call", params: { name, arguments: args } },
            ResultSchema,
            { signal: call.signal },
          );
        } finally {
          signal.removeEventListener("abort", cancel);
        }
      },
      close: () => transport.close(),
    };
  } catch (error) {
    await transport.close();
    throw error;
  }
}

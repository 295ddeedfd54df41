import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { ErrorCode, McpError, type Result, ResultSchema } from "@modelcontextprotocol/sdk/types.js";
import { z } from "zod";
import type { DesktopMcpTool } from "@/bridge/desktopMcp";
import { terminalEnvironment } from "../../programs/searchPath";
import type { DesktopMcpServerEntry } from "./config";
import { ServerEndedError } from "./serverEnded";
import { startServerProgram } from "./stdioTransport";
import { encodeDesktopMcpToolName } from "./toolNames";

/** A server may be silent that long: npx may first have to download it, and many tell no progress. */
const SILENCE_LIMIT_MS = 5 * 60_000;

/** Nobody offers that many tools; a server that goes on for ever would fill the memory. */
const MAX_PAGES = 100;

export interface ConnectedMcpServer {
  tools: DesktopMcpTool[];
  /** Calls a tool by its name without the white space around it. */
  callTool: (tool: string, args: Record<string, unknown>, signal: AbortSignal) => Promise<Result>;
  /** Fulfilled with the server's last words when it has ended. */
  ended: Promise<string>;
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
  nextCursor: z.string().optional().catch(undefined),
});

async function listTools(client: Client) {
  const pages = [];
  let cursor: string | undefined;
  do {
    const page = await client.request({ method: "tools/list", params: { cursor } }, ToolListSchema);
    pages.push(page.tools);
    cursor = page.nextCursor;
  } while (cursor && pages.length < MAX_PAGES);
  return pages.flat();
}

/**
 * Starts a server and learns its tools. One that fails at any of it is not left running, nor is one
 * whose signal is aborted.
 */
export async function connectServer(
  serverId: string,
  entry: DesktopMcpServerEntry,
  signal: AbortSignal,
): Promise<ConnectedMcpServer> {
  const userEnvironment = await terminalEnvironment();
  signal.throwIfAborted();
  const transport = startServerProgram(entry, userEnvironment);
  signal.addEventListener("abort", transport.close);
  const client = new Client({ name: "zavik-desktop-mcp-host", version: "1.0.0" });
  const ended = new Promise<string>((resolve) => {
    client.onclose = () => resolve(transport.lastWords());
  });
  try {
    await client.connect(transport, { timeout: SILENCE_LIMIT_MS });
    const tools = await listTools(client);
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
        const cancel = () => call.abort(signal.reason);
        signal.addEventListener("abort", cancel);
        try {
          return await client.request(
            { method: "tools/call", params: { name, arguments: args } },
            ResultSchema,
            {
              signal: call.signal,
              timeout: SILENCE_LIMIT_MS,
              // Asking for progress is what has a server tell it.
              onprogress: () => {},
              resetTimeoutOnProgress: true,
            },
          );
        } finally {
          signal.removeEventListener("abort", cancel);
        }
      },
      ended,
      close: transport.close,
    };
  } catch (error) {
    const hasEnded = error instanceof McpError && error.code === ErrorCode.ConnectionClosed;
    await transport.close();
    throw hasEnded ? new ServerEndedError(transport.lastWords()) : error;
  }
}

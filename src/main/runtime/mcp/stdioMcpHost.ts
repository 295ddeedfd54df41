import { setTimeout as wait } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import { operations } from "@/bridge/contract";
import type { DesktopMcpServerStatus, DesktopMcpStatus, DesktopMcpTool } from "@/bridge/desktopMcp";
import { desktop } from "../desktop";
import { failureText } from "../secrets";
import { formatCallToolResult } from "./callResult";
import { type DesktopMcpServerEntry, ensureDesktopMcpConfig, loadDesktopMcpConfig } from "./config";
import type { ConnectedMcpServer } from "./server";
import { ServerEndedError } from "./serverEnded";
import { decodeDesktopMcpToolName } from "./toolNames";

/** How long others wait for a server that is starting. It may go on to start for much longer. */
const START_WAIT_MS = 10_000;

interface McpServer {
  entry: DesktopMcpServerEntry;
  status: DesktopMcpServerStatus;
  tools: DesktopMcpTool[];
  /** Fails when the server cannot be used. */
  connected: Promise<ConnectedMcpServer>;
  /** Fulfilled when the server has started or failed, or has had its time. */
  settled: Promise<unknown>;
  end: () => void;
}

/** The servers of the configuration by their ids, whatever has become of each. */
const servers = new Map<string, McpServer>();
let unused: DesktopMcpServerStatus[] = [];

/** What is ending, by ids: the next server of that name may need the same files. */
const endings = new Map<string, Promise<void>>();

export function getDesktopMcpStatus(): DesktopMcpStatus {
  const started = [...servers.values()].map(({ status }) => status);
  return {
    configPath: ensureDesktopMcpConfig(),
    ready: started.some(({ status }) => status === "connected"),
    servers: [...started, ...unused],
  };
}

export const listDesktopMcpTools = (): DesktopMcpTool[] =>
  [...servers.values()].flatMap(({ tools }) => tools);

/** Each server starts by itself, however long the others take. */
function startServer(id: string, entry: DesktopMcpServerEntry) {
  const ending = new AbortController();

  function become(status: Omit<DesktopMcpServerStatus, "id">, tools: DesktopMcpTool[] = []) {
    if (ending.signal.aborted) return;
    Object.assign(server, { status: { id, ...status }, tools });
    desktop.sendToPage(operations.desktopMcp.onStatus, getDesktopMcpStatus());
  }

  async function connect() {
    await endings.get(id);
    try {
      // The protocol's client takes a while to load, and most users have no server.
      const { connectServer } = await import("./server");
      const connected = await connectServer(id, entry, ending.signal);
      become({ status: "connected", toolCount: connected.tools.length }, connected.tools);
      connected.ended.then((error) => become({ status: "disconnected", error, toolCount: 0 }));
      return connected;
    } catch (failure) {
      if (ending.signal.aborted) throw failure;
      const text = failureText(failure);
      console.warn(`[stdio-mcp-host] failed to connect server ${id}:`, text);
      const error = (failure instanceof ServerEndedError && failure.lastWords) || text;
      become({ status: "error", error, toolCount: 0 });
      throw failure;
    }
  }

  const connected = connect();
  const server: McpServer = {
    entry,
    status: { id, status: "starting", toolCount: 0 },
    tools: [],
    connected,
    settled: Promise.race([
      connected.catch(() => {}),
      wait(START_WAIT_MS, undefined, { ref: false }),
    ]),
    end() {
      ending.abort();
      const ended = connected.then((running) => running.close());
      endings.set(
        id,
        ended.catch(() => {}),
      );
    },
  };
  servers.set(id, server);
}

/** Others may have put a new server in its place meanwhile. */
function endServer(id: string, server: McpServer) {
  server.end();
  if (servers.get(id) === server) servers.delete(id);
}

const untilSettled = () => Promise.all([...servers.values()].map(({ settled }) => settled));

/**
 * Starts what the configuration file names and what does not run yet. A server whose entry is as it
 * was goes on undisturbed, and a file that cannot be used changes nothing.
 */
export async function startMcpServers(): Promise<DesktopMcpStatus> {
  const config = loadDesktopMcpConfig(ensureDesktopMcpConfig());
  unused = config.unused;
  for (const [id, server] of servers) {
    if (!isDeepStrictEqual(server.entry, config.entries.get(id))) endServer(id, server);
  }
  for (const [id, entry] of config.entries) {
    const status = servers.get(id)?.status.status;
    if (status !== "starting" && status !== "connected") startServer(id, entry);
  }
  await untilSettled();
  return getDesktopMcpStatus();
}

/** For a user who has changed a server, or finds that something is wrong: starts all anew. */
export async function reloadDesktopMcpHost(): Promise<DesktopMcpStatus> {
  // A file that cannot be used changes nothing.
  loadDesktopMcpConfig(ensureDesktopMcpConfig());
  for (const [id, server] of servers) endServer(id, server);
  return startMcpServers();
}

export const runsMcpServers = (): boolean => servers.size > 0;

/** Ends all servers at once, even in the middle of a call. */
export async function stopDesktopMcpHost(): Promise<void> {
  for (const { end } of servers.values()) end();
  servers.clear();
  unused = [];
  await Promise.all(endings.values());
}

/** What is offered to a turn that begins now, with the tools of servers that are just starting. */
export async function awaitDesktopMcpTools(): Promise<DesktopMcpTool[]> {
  await untilSettled();
  return listDesktopMcpTools();
}

/** Calls a tool by the name under which it is offered. */
export async function callTool(
  name: string,
  args: Record<string, unknown>,
  signal: AbortSignal,
): Promise<string> {
  const called = decodeDesktopMcpToolName(name);
  if (!called) throw new Error(`Invalid desktop MCP tool name: ${name}`);
  const last = servers.get(called.serverId);
  // It has crashed since the turn began.
  if (last?.status.status === "disconnected") startServer(called.serverId, last.entry);
  const server = servers.get(called.serverId);
  await server?.settled;
  if (server?.status.status !== "connected") {
    throw new Error(`MCP server not connected: ${called.serverId}`);
  }
  const { callTool } = await server.connected;
  return formatCallToolResult(await callTool(called.tool, args, signal));
}

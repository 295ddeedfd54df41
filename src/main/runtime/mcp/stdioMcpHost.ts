import type { DesktopMcpServerStatus, DesktopMcpStatus, DesktopMcpTool } from "@/bridge/desktopMcp";
import { failureText } from "../secrets";
import { formatCallToolResult } from "./callResult";
import { type DesktopMcpServerEntry, ensureDesktopMcpConfig, loadDesktopMcpConfig } from "./config";
import type { ConnectedMcpServer } from "./server";
import { decodeDesktopMcpToolName } from "./toolNames";

/** The running servers by their ids. One that ends by itself stays until the next reload. */
const servers = new Map<string, ConnectedMcpServer>();

const runningCalls = new Set<Promise<unknown>>();

/** Reloads and stops run one after another. */
let lastChange: Promise<unknown> = Promise.resolve();
let waitingReload: Promise<DesktopMcpStatus> | undefined;

function afterLastChange<Outcome>(change: () => Promise<Outcome>): Promise<Outcome> {
  const outcome = lastChange.then(change);
  lastChange = outcome.catch(() => {});
  return outcome;
}

function statusOf(reports: DesktopMcpServerStatus[]): DesktopMcpStatus {
  return {
    configPath: ensureDesktopMcpConfig(),
    ready: reports.some(({ status }) => status === "connected"),
    servers: reports,
  };
}

export const getDesktopMcpStatus = (): DesktopMcpStatus =>
  statusOf(
    [...servers].map(([id, { tools }]) => ({ id, status: "connected", toolCount: tools.length })),
  );

export const listDesktopMcpTools = (): DesktopMcpTool[] =>
  [...servers.values()].flatMap(({ tools }) => tools);

/** Ends all servers at once, even in the middle of a call. */
export async function endMcpServers(): Promise<void> {
  const ending = [...servers.values()];
  servers.clear();
  await Promise.all(ending.map((server) => server.close()));
}

async function endIdleMcpServers() {
  while (runningCalls.size) await Promise.allSettled(runningCalls);
  await endMcpServers();
}

async function startServer(
  id: string,
  entry: DesktopMcpServerEntry,
): Promise<DesktopMcpServerStatus> {
  try {
    // The protocol's client takes a while to load, and most users have no server.
    const { connectServer } = await import("./server");
    const server = await connectServer(id, entry);
    servers.set(id, server);
    return { id, status: "connected", toolCount: server.tools.length };
  } catch (failure) {
    const error = failureText(failure);
    console.warn(`[stdio-mcp-host] failed to connect server ${id}:`, error);
    return { id, status: "error", error, toolCount: 0 };
  }
}

/**
 * Starts all servers anew from the configuration file. A file that cannot be used leaves the
 * running ones alone.
 */
export function reloadDesktopMcpHost(): Promise<DesktopMcpStatus> {
  waitingReload ??= afterLastChange(async () => {
    waitingReload = undefined;
    const entries = loadDesktopMcpConfig(ensureDesktopMcpConfig());
    await endIdleMcpServers();
    const reports: DesktopMcpServerStatus[] = [];
    for (const [id, entry] of entries) reports.push(await startServer(id, entry));
    return statusOf(reports);
  });
  return waitingReload;
}

export function stopDesktopMcpHost(): Promise<void> {
  // A reload that is asked for from now on comes after the stop.
  waitingReload = undefined;
  return afterLastChange(endIdleMcpServers);
}

/** What is offered under a name. A server that is not there may just be on its way. */
export async function findTool(name: string): Promise<DesktopMcpTool | undefined> {
  const find = async () => listDesktopMcpTools().find((tool) => tool.name === name);
  return (await find()) ?? afterLastChange(find);
}

/** Calls a tool by the name under which it is offered. */
export async function callTool(
  name: string,
  args: Record<string, unknown>,
  signal: AbortSignal,
): Promise<string> {
  const called = decodeDesktopMcpToolName(name);
  if (!called) throw new Error(`Invalid desktop MCP tool name: ${name}`);
  const { serverId, tool } = called;

  async function call() {
    const server = servers.get(serverId);
    if (!server) throw new Error(`MCP server not connected: ${serverId}`);
    return formatCallToolResult(await server.callTool(tool, args, signal));
  }
  // A server that is not there may be on its way: the call takes its turn among the reloads.
  if (!servers.has(serverId)) return afterLastChange(call);
  const running = call();
  runningCalls.add(running);
  try {
    return await running;
  } finally {
    runningCalls.delete(running);
  }
}

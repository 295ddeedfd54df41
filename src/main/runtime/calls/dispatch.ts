import { DESKTOP_MCP_TOOL_NAME_RE } from "@/bridge/desktopMcp";
import { abortLocalCliTurn, runLocalCliTurn } from "../codingAgents/turns";
import { runMcpTool } from "../mcp/runMcpTool";
import { runCliPlugin } from "../plugins/run";
import { failureText } from "../secrets";
import {
  listWorkspaceFolder,
  readWorkspaceFile,
  runCommand,
  writeWorkspaceFile,
} from "../workspace/tools";
import type { Invocation, RunTool } from "./invocation";

/** The tools of this computer by name, each with the room that owns it. */
const tools = new Map<string, RunTool>([
  ["local_cli.turn", runLocalCliTurn],
  ["local_cli.abort", abortLocalCliTurn],
  ["desktop_workspace_list", listWorkspaceFolder],
  ["desktop_workspace_read", readWorkspaceFile],
  ["desktop_workspace_write", writeWorkspaceFile],
  ["desktop_shell_run", runCommand],
  ["desktop_cli_plugin_run", runCliPlugin],
]);

/** A coding agent's turn takes long, and the call that ends it must get through meanwhile. */
export const runsAtOnce = (tool: string): boolean => tool.startsWith("local_cli.");

const findTool = (name: string): RunTool | undefined =>
  tools.get(name) ?? (DESKTOP_MCP_TOOL_NAME_RE.test(name) ? runMcpTool : undefined);

/** Answers every call with a text, whatever happens. */
export async function dispatchInvoke(invocation: Invocation): Promise<string> {
  try {
    const run = findTool(invocation.tool);
    if (!run) throw new Error(`Unknown desktop tool: ${invocation.tool}`);
    if (run !== abortLocalCliTurn) invocation.stopped.throwIfAborted();
    return await run(invocation);
  } catch (error) {
    return `Error: ${failureText(error)}`;
  }
}

import type { Invocation, RunTool } from "./invocation";
import { failureText } from "./secrets";
import {
  listWorkspaceFolder,
  readWorkspaceFile,
  runCommand,
  writeWorkspaceFile,
} from "./workspace/tools";

/** The tools of this computer by name, each with the room that owns it. */
const tools = new Map<string, RunTool>([
  ["desktop_workspace_list", listWorkspaceFolder],
  ["desktop_workspace_read", readWorkspaceFile],
  ["desktop_workspace_write", writeWorkspaceFile],
  ["desktop_shell_run", runCommand],
]);

/** Answers every call with a text, whatever happens. */
export async function dispatchInvoke(invocation: Invocation, signal: AbortSignal): Promise<string> {
  try {
    const run = tools.get(invocation.tool);
    if (!run) throw new Error(`Unknown desktop tool: ${invocation.tool}`);
    return await run(invocation, signal);
  } catch (error) {
    return `Error: ${failureText(error)}`;
  }
}

import type { DesktopPermissionMode } from "@/bridge/permissionMode";
import { firstText, type JsonObject, objectOf, textOf } from "../json";
import type { Shell } from "../permissions/commandLine";
import {
  linePermission,
  needsCommandConfirmation,
  needsMcpCallConfirmation,
  toolPermission,
} from "../permissions/permissions";
import { isThere, shownPath } from "../shownPath";
import type { AgentQuestion, AgentTurn } from "./backend";

// Tools are compared by the letters of their names alone.
const SHELL_TOOLS: Record<string, Shell> = {
  bash: "posix",
  shell: process.platform === "win32" ? "powershell" : "posix",
  powershell: "powershell",
  cmd: "cmd",
};
const WRITE_TOOL_NAMES = new Set(
  "edit write notebookedit multiedit strreplace createfile".split(" "),
);

/**
 * What a tool would do, as far as its input tells. Work is handed over when it goes on where nobody is
 * asked here: by a message to another session than a helper's, or by what Claude Code itself takes no
 * lasting permission for, such as a task that it leaves to run in the cloud.
 */
function extractClaudeControlPreview(request: JsonObject) {
  const tool = firstText(request, "tool_name", "toolName", "name", "subtype") || "tool";
  const input = objectOf(request.input);
  const command = firstText(input, "command", "cmd", "shell_command");
  const relativePath = firstText(
    input,
    "file_path",
    "filePath",
    "notebook_path",
    "path",
    "relativePath",
  );
  const toolKey = tool.toLowerCase().replace(/[^a-z]/g, "");
  const { recipient_kind: recipient = "agent" } = input;
  const isHandedOver = request.suppress_always_allow_rule === true || recipient !== "agent";
  return { tool, toolKey, input, command, relativePath, isHandedOver };
}

/** The name that a tool of an MCP server has there. */
const mcpToolOf = (tool: string) => /^mcp__.+?__(.+)/s.exec(tool)?.[1];

type Preview = ReturnType<typeof extractClaudeControlPreview>;

function permissionFor({ tool, toolKey, command }: Preview, folder: string) {
  const ownName = mcpToolOf(tool);
  if (ownName) return toolPermission(ownName, tool);
  return linePermission(command, folder, SHELL_TOOLS[toolKey]);
}

function questionAbout(
  { tool, toolKey, input, command, relativePath: path }: Preview,
  folder: string,
  permission?: string,
): AgentQuestion {
  if (mcpToolOf(tool)) {
    return { kind: "mcp_call", tool, permission, input, summary: `Claude: ${tool}` };
  }
  const relativePath = path && shownPath(folder, path);
  const detail = command || relativePath;
  const others = Object.entries(input).filter(([, value]) => value !== path);
  return {
    kind: WRITE_TOOL_NAMES.has(toolKey) ? "workspace_write" : "shell_run",
    command: command || undefined,
    permission,
    relativePath: relativePath || undefined,
    replaces: (toolKey === "write" && isThere(folder, path)) || undefined,
    input: command ? undefined : Object.fromEntries(others),
    summary: `Claude: ${tool}${detail && ` — ${detail}`}`,
  };
}

function claudeControlNeedsConfirmation(
  { tool, toolKey, command, isHandedOver }: Preview,
  permission: string | undefined,
  mode: DesktopPermissionMode,
): boolean {
  const ownName = mcpToolOf(tool);
  if (ownName) return needsMcpCallConfirmation(ownName, permission, mode);
  const isCommand = command !== "" || toolKey in SHELL_TOOLS;
  if (isCommand) return needsCommandConfirmation(permission, mode);
  return mode !== "auto" || isHandedOver;
}

/**
 * The answer to an agent that asks whether it may use a tool; null when the record is no such
 * question.
 */
export async function resolveClaudeControlRequest(
  record: JsonObject,
  { cwd, permissionMode }: Pick<AgentTurn, "cwd" | "permissionMode">,
  requestApproval: (question: AgentQuestion) => Promise<boolean>,
): Promise<JsonObject | null> {
  const requestId = textOf(record.request_id);
  if (record.type !== "control_request" || !requestId) return null;
  const request = objectOf(record.request);
  const preview = extractClaudeControlPreview(request);
  const permission = permissionFor(preview, cwd);
  const allowed =
    !claudeControlNeedsConfirmation(preview, permission, permissionMode()) ||
    (await requestApproval(questionAbout(preview, cwd, permission)));

  const updatedInput = { ...preview.input };
  // What runs in the background would end with the turn, and nobody would read its output.
  if (updatedInput.run_in_background === true) updatedInput.run_in_background = false;
  const response = allowed
    ? { behavior: "allow", updatedInput }
    : { behavior: "deny", message: "Host denied this tool" };
  return {
    type: "control_response",
    response: { subtype: "success", request_id: requestId, response },
  };
}

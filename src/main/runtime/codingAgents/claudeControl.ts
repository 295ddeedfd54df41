import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { firstText, type JsonObject, objectOf, textOf } from "../json";
import { isAlwaysAllowed } from "../permissions";
import type { AgentQuestion } from "./backend";
import { isRiskyCommandLine } from "./commandLine";

// Tools are compared by the letters of their names alone.
const SHELL_TOOL_NAMES = new Set(["bash", "shell", "powershell", "cmd"]);
const WRITE_TOOL_NAMES = new Set(
  "edit write notebookedit multiedit strreplace createfile".split(" "),
);

/** What a tool would do, as far as its input tells. */
function extractClaudeControlPreview(request: JsonObject) {
  const tool = firstText(request, "tool_name", "toolName", "name", "subtype") || "tool";
  const input = objectOf(request.input);
  const command = firstText(input, "command", "cmd", "shell_command");
  const relativePath = firstText(
    input,
    ...["file_path", "filePath", "notebook_path", "path", "relativePath"],
  );
  return { tool, toolKey: tool.toLowerCase().replace(/[^a-z]/g, ""), input, command, relativePath };
}

type Preview = ReturnType<typeof extractClaudeControlPreview>;

function questionAbout({ tool, toolKey, input, command, relativePath }: Preview): AgentQuestion {
  if (tool.startsWith("mcp__")) {
    return { kind: "mcp_call", tool, input, summary: `Claude: ${tool}` };
  }
  const detail = command || relativePath;
  return {
    kind: WRITE_TOOL_NAMES.has(toolKey) ? "workspace_write" : "shell_run",
    command: command || undefined,
    relativePath: relativePath || undefined,
    input: detail ? undefined : input,
    summary: `Claude: ${tool}${detail && ` — ${detail}`}`,
  };
}

function claudeControlNeedsConfirmation(
  { toolKey, command }: Preview,
  mode: DesktopPermissionMode,
): boolean {
  const isShell = SHELL_TOOL_NAMES.has(toolKey);
  if (isRiskyCommandLine(command)) return true;
  if (mode === "auto") return isShell && !command;
  return !isShell || !isAlwaysAllowed(command);
}

/**
 * The answer to an agent that asks whether it may use a tool; null when the record is no such
 * question.
 */
export async function resolveClaudeControlRequest(
  record: JsonObject,
  permissionMode: DesktopPermissionMode,
  requestApproval: (question: AgentQuestion) => Promise<boolean>,
): Promise<JsonObject | null> {
  const requestId = textOf(record.request_id);
  if (record.type !== "control_request" || !requestId) return null;
  const request = objectOf(record.request);
  const preview = extractClaudeControlPreview(request);
  const allowed =
    !claudeControlNeedsConfirmation(preview, permissionMode) ||
    (await requestApproval(questionAbout(preview)));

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

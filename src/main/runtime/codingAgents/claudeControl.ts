import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import { firstText, type JsonObject, objectOf, textOf } from "../json";
import { isDangerousShellCommand, isInlineEvalShellCommand } from "../permissions";
import type { AgentQuestion } from "./backend";

// Tools are compared by the letters of their names alone.
const SHELL_TOOL_NAMES = new Set(["bash", "shell", "powershell", "cmd"]);
const WRITE_TOOL_NAMES = new Set(
  "edit write notebookedit multiedit strreplace createfile".split(" "),
);

/** What a tool would do, as far as its input tells. */
function extractClaudeControlPreview(request: JsonObject) {
  const tool = firstText(request, "tool_name", "toolName", "name", "subtype") || "tool";
  const command = firstText(request.input, "command", "cmd", "shell_command");
  const relativePath = firstText(request.input, "file_path", "filePath", "path", "relativePath");
  const detail = command || relativePath;
  const summary = `Claude: ${tool}${detail && ` — ${detail}`}`;
  return { toolKey: tool.toLowerCase().replace(/[^a-z]/g, ""), command, relativePath, summary };
}

function claudeControlNeedsConfirmation(
  { toolKey, command }: { toolKey: string; command: string },
  mode: DesktopPermissionMode,
): boolean {
  if (mode !== "auto") return true;
  if (!command) return SHELL_TOOL_NAMES.has(toolKey);
  return isDangerousShellCommand(command) || isInlineEvalShellCommand(command);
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
    (await requestApproval({
      kind: WRITE_TOOL_NAMES.has(preview.toolKey) ? "workspace_write" : "shell_run",
      command: preview.command || undefined,
      relativePath: preview.relativePath || undefined,
      summary: preview.summary,
    }));

  const updatedInput = { ...objectOf(request.input) };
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

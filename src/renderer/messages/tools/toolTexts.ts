import { questionOfCall, writtenCommand } from "@/bridge/approvals";
import { recordOrNull, type ServiceRecord, trimmedText } from "@/renderer/client/serviceRecords";
import { isRunningTool, type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";
import { isDesktopLocalToolName } from "./toolNames";

const LONGEST_SUMMARY = 2400;

/** A value as a person reads it, cut where it gets long. */
function summarizeJson(value: unknown) {
  const text = typeof value === "string" ? value : (JSON.stringify(value, null, 2) ?? "{}");
  return text.length > LONGEST_SUMMARY ? `${text.slice(0, LONGEST_SUMMARY)}…` : text;
}

/**
 * What a call does on the user's computer, in one line. While a coding agent's call runs, its whole
 * input is shown instead.
 */
export function toolActionPreview(tool: ToolPart) {
  const name = toolNameOf(tool);
  const input: ServiceRecord = recordOrNull(tool.input) ?? {};
  if (name === "desktop_shell_run") return writtenCommand(questionOfCall(name, input) ?? {});
  if (name === "desktop_workspace_write") return trimmedText(input.relativePath);
  if (name.startsWith("desktop_mcp_")) return name;
  return isRunningTool(tool) ? "" : trimmedText(input.command) || trimmedText(input.file_path);
}

export function toolResultText({ state, errorText, output }: ToolPart) {
  if (!state.startsWith("output-")) return "";
  const error = state === "output-error" ? trimmedText(errorText) : "";
  // A call that was refused has none.
  return error || (output == null ? "" : summarizeJson(output));
}

/** What else is known of a call to a tool of the service. */
export function toolDetail(tool: ToolPart) {
  const isShown = isRunningTool(tool) && !isDesktopLocalToolName(toolNameOf(tool));
  return isShown ? summarizeJson(tool.input ?? {}) : "";
}

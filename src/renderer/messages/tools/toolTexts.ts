import { questionOfCall, writtenCommand } from "@/bridge/approvals";
import { recordOrNull, type ServiceRecord, trimmedText } from "@/renderer/client/serviceRecords";
import { isIncompleteToolPart, type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";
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
  return isIncompleteToolPart(tool)
    ? ""
    : trimmedText(input.command) || trimmedText(input.file_path);
}

/** What a call is about, unless it is named after that: a command, a file or a folder. */
export function subjectOfCall(tool: ToolPart) {
  const name = toolNameOf(tool);
  const input: ServiceRecord = recordOrNull(tool.input) ?? {};
  const path =
    trimmedText(input.file_path) ||
    trimmedText(input.relativePath) ||
    trimmedText(input.relativeDir);
  const command =
    name === "desktop_shell_run" ? toolActionPreview(tool) : trimmedText(input.command);
  return path || (command && command !== name.trim()) ? { command, path } : null;
}

/** Colours and the like, which programs write for terminals. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: each begins with one
const TERMINAL_STYLES = /\x1b\[[\d;]*m/g;

export function toolResultText({ state, errorText, output }: ToolPart) {
  if (!state.startsWith("output-")) return "";
  const error = state === "output-error" ? trimmedText(errorText) : "";
  // A call that was refused has none.
  const result = error || (output == null ? "" : summarizeJson(output));
  return result.replace(TERMINAL_STYLES, "");
}

/** The lines that a coding agent has taken out of a file, and those that it has written. */
function changedLines({ file_path, old_string, new_string, content }: ServiceRecord) {
  const signed = (text: unknown, sign: string) =>
    typeof text === "string" && text && text.trimEnd().replace(/^/gm, sign);
  const lines = [signed(old_string, "-"), signed(new_string ?? content, "+")];
  return file_path ? lines.filter(Boolean).join("\n") : "";
}

/** What else is known of a call to a tool of the service, or of a coding agent's. */
export function toolDetail(tool: ToolPart) {
  if (isDesktopLocalToolName(toolNameOf(tool))) return "";
  if (isIncompleteToolPart(tool)) return summarizeJson(tool.input ?? {});
  if (tool.state !== "output-available") return "";
  return summarizeJson(changedLines(recordOrNull(tool.input) ?? {}));
}

import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import {
  isRunningTool,
  isToolPart,
  toolNameOf,
  type UiMessage,
} from "@/renderer/messages/chatMessage";
import { asRecord } from "@/renderer/messages/plainValues";

/** The host gives a request that the service decides the same id. */
const CLOUD_APPROVAL_REQUEST_PREFIX = "desktop-approval:";

type Kind = PendingDesktopLocalApproval["kind"];

export function kindForToolName(toolName: string): Kind | null {
  switch (toolName) {
    case "desktop_shell_run":
      return "shell_run";
    case "desktop_workspace_write":
      return "workspace_write";
    case "desktop_cli_plugin_run":
      return "cli_plugin_run";
    default:
      return toolName.startsWith("desktop_mcp_") ? "mcp_call" : null;
  }
}

const textOf = (value: unknown) => (typeof value === "string" ? value : undefined);
const listOf = (value: unknown) => (Array.isArray(value) ? value.map(String) : undefined);

function detailsOf(kind: Kind, toolName: string, input: unknown) {
  const call = asRecord(input) ?? {};
  switch (kind) {
    case "shell_run":
      return {
        command: textOf(call.command),
        args: listOf(call.args),
        cwdRelative: textOf(call.cwdRelative),
      };
    case "workspace_write":
      return { relativePath: textOf(call.relativePath) };
    case "cli_plugin_run":
      return { pluginSlug: textOf(call.pluginSlug), args: listOf(call.args) };
    case "mcp_call":
      return { tool: toolName, input: call };
  }
}

/** What an answer asks the user before it can go on. */
export function collectPendingApprovals(
  { parts }: UiMessage,
  sessionId: string,
): PendingDesktopLocalApproval[] {
  return parts.flatMap((part) => {
    if (!isToolPart(part) || part.state !== "approval-requested" || !part.approval.id) return [];
    const toolName = toolNameOf(part);
    const kind = kindForToolName(toolName);
    if (!kind) return [];
    return {
      requestId: CLOUD_APPROVAL_REQUEST_PREFIX + part.approval.id,
      sessionId,
      toolCallId: part.toolCallId,
      kind,
      summary: toolName,
      ...detailsOf(kind, toolName, part.input),
    };
  });
}

export function finishedCallIds({ parts }: UiMessage) {
  const calls = parts.filter(isToolPart).filter((part) => !isRunningTool(part));
  return new Set(calls.map(({ toolCallId }) => toolCallId));
}

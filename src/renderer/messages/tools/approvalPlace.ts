import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import {
  isRunningTool,
  isToolPart,
  type ToolPart,
  toolNameOf,
  type UiMessage,
} from "@/renderer/messages/chatMessage";

const toolNames = {
  shell_run: "desktop_shell_run",
  workspace_write: "desktop_workspace_write",
  cli_plugin_run: "desktop_cli_plugin_run",
};

function toolNameForApprovalKind({ kind, tool }: PendingDesktopLocalApproval) {
  return kind === "mcp_call" ? tool?.trim() : toolNames[kind];
}

/** Whether the host asks about this very call. Some questions don't say which call they mean. */
export function toolPartMatchesPendingApproval(
  part: ToolPart,
  approval: PendingDesktopLocalApproval,
) {
  if (!isRunningTool(part) || toolNameOf(part) !== toolNameForApprovalKind(approval)) return false;
  const asked = approval.toolCallId?.trim();
  return !asked || !part.toolCallId.trim() || asked === part.toolCallId.trim();
}

export interface ApprovalPlace {
  messageId: string;
  toolCallId: string;
}

/**
 * The one tool call in whose block the buttons of an approval stand: the latest that it can mean.
 * Without one the approval has a card of its own.
 */
export function findApprovalPlace(
  messages: UiMessage[],
  approval: PendingDesktopLocalApproval | null | undefined,
): ApprovalPlace | null {
  if (!approval) return null;
  for (const { id, parts } of messages.toReversed()) {
    const call = parts.findLast(
      (part) => isToolPart(part) && toolPartMatchesPendingApproval(part, approval),
    );
    if (call && isToolPart(call)) return { messageId: id, toolCallId: call.toolCallId };
  }
  return null;
}

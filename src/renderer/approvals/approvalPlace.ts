import { kindForToolName, type PendingDesktopLocalApproval } from "@/bridge/approvals";
import {
  isIncompleteToolPart,
  isToolPart,
  type ToolPart,
  toolNameOf,
  type UiMessage,
} from "@/renderer/messages/chatMessage";
import type { AskedCall } from "@/renderer/messages/tools/callQuestion";

/** Whether the host asks about this very call. Some questions don't say which call they mean. */
function toolPartMatchesPendingApproval(part: ToolPart, approval: PendingDesktopLocalApproval) {
  const name = toolNameOf(part);
  if (!isIncompleteToolPart(part) || kindForToolName(name) !== approval.kind) return false;
  if (approval.kind === "mcp_call" && name !== approval.tool?.trim()) return false;
  const asked = approval.toolCallId?.trim();
  return !asked || !part.toolCallId.trim() || asked === part.toolCallId.trim();
}

/**
 * The one tool call in whose block the buttons of an approval stand: the latest that it can mean.
 * Without one the approval has a card of its own.
 */
export function findApprovalPlace(
  messages: UiMessage[],
  approval: PendingDesktopLocalApproval | null | undefined,
): AskedCall | null {
  if (!approval) return null;
  for (const { id, parts } of messages.toReversed()) {
    const call = parts.findLast(
      (part) => isToolPart(part) && toolPartMatchesPendingApproval(part, approval),
    );
    if (call && isToolPart(call)) return { messageId: id, toolCallId: call.toolCallId };
  }
  return null;
}

import {
  CLOUD_APPROVAL_REQUEST_PREFIX,
  type PendingDesktopLocalApproval,
  questionOfCall,
} from "@/bridge/approvals";
import { recordOrNull } from "@/renderer/client/serviceRecords";
import {
  isIncompleteToolPart,
  isToolPart,
  toolNameOf,
  type UiMessage,
} from "@/renderer/messages/chatMessage";

/** What an answer asks the user before it can go on. */
export function collectPendingApprovals(
  { parts }: UiMessage,
  sessionId: string,
): PendingDesktopLocalApproval[] {
  return parts.flatMap((part) => {
    if (!isToolPart(part) || part.state !== "approval-requested" || !part.approval.id) return [];
    const question = questionOfCall(toolNameOf(part), recordOrNull(part.input) ?? {});
    if (!question) return [];
    const requestId = CLOUD_APPROVAL_REQUEST_PREFIX + part.approval.id;
    return { requestId, sessionId, toolCallId: part.toolCallId, ...question };
  });
}

export function finishedCallIds({ parts }: UiMessage) {
  const calls = parts.filter(isToolPart).filter((part) => !isIncompleteToolPart(part));
  return new Set(calls.map(({ toolCallId }) => toolCallId));
}

import { CLOUD_APPROVAL_REQUEST_PREFIX, questionOfCall } from "@/bridge/approvals";
import { recordOrNull } from "@/renderer/client/serviceRecords";
import { type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";
import { ApprovalButtons } from "./ApprovalButtons";
import { useDesktopLocalApprovalContext } from "./approvalContext";
import { QuestionDetails } from "./QuestionDetails";

/** The question in the block of the call that it is about. */
export function CallQuestion({ tool }: { tool: ToolPart }) {
  const approval = useDesktopLocalApprovalContext();
  if (!approval?.pending) return null;
  const { pending } = approval;
  // The service asks with parts of the call only.
  const call =
    pending.requestId.startsWith(CLOUD_APPROVAL_REQUEST_PREFIX) && recordOrNull(tool.input);
  const question = { ...pending, ...(call && questionOfCall(toolNameOf(tool), call)) };
  return (
    <div ref={approval.place} className="pt-2.5">
      <QuestionDetails pending={question} />
      <ApprovalButtons approval={approval} />
    </div>
  );
}

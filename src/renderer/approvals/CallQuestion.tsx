import type { ToolPart } from "@/renderer/messages/chatMessage";
import { Output } from "@/renderer/messages/tools/DesktopToolBlock";
import { toolActionPreview } from "@/renderer/messages/tools/toolTexts";
import { ApprovalButtons } from "./ApprovalButtons";
import { previewLine } from "./approvalTexts";
import { useDesktopLocalApprovalContext } from "./localApproval";

/** The question in the block of the call that it is about. */
export function CallQuestion({ tool }: { tool: ToolPart }) {
  const approval = useDesktopLocalApprovalContext();
  if (!approval?.pending) return null;
  const { summary } = approval.pending;
  const preview = previewLine(approval.pending);
  return (
    <div className="pt-2.5">
      {/* A question of the service may name the tool alone. */}
      <Output text={(preview === summary && toolActionPreview(tool)) || preview} />
      <ApprovalButtons approval={approval} />
    </div>
  );
}

import { dequal } from "dequal";
import { memo, useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { isRunningTool, type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";
import { AgentToolBlockFrame } from "./AgentToolBlockFrame";
import {
  type LocalApproval,
  useApprovalCall,
  useDesktopLocalApprovalContext,
} from "./localApproval";
import { ToolApprovalButtons } from "./ToolApprovalButtons";
import { formatToolDisplayName } from "./toolNames";
import { toolActionPreview, toolDetail, toolResultText } from "./toolTexts";

export function Output({ text, failed = false }: { text: string; failed?: boolean }) {
  if (!text) return null;
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a long text is scrolled by keys, too
      tabIndex={0}
      className={cn(
        "mx-2.5 mb-2.5 max-h-56 overflow-auto whitespace-pre-wrap wrap-anywhere rounded-md bg-surface-secondary px-2.5 py-2 font-mono text-xs/relaxed",
        failed && "text-destructive",
      )}
    >
      {text}
    </pre>
  );
}

interface ToolBodyProps {
  tool: ToolPart;
  approval?: LocalApproval | null;
}

function ToolBody({ tool, approval }: ToolBodyProps) {
  return (
    <>
      <Output text={toolActionPreview(tool, approval?.pending)} />
      <Output text={toolResultText(tool)} failed={tool.state === "output-error"} />
      <Output text={toolDetail(tool)} />
    </>
  );
}

function ToolQuestion({ tool }: { tool: ToolPart }) {
  const approval = useDesktopLocalApprovalContext();
  return (
    <div className="pt-2.5">
      <ToolBody tool={tool} approval={approval} />
      {approval && <ToolApprovalButtons approval={approval} />}
    </div>
  );
}

/** One call of a tool. While the user is asked about it, it stays open and holds the answers. */
export const DesktopToolBlock = memo(function DesktopToolBlock({ tool }: { tool: ToolPart }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const failed = tool.state === "output-error";
  const [opened, setOpened] = useState(failed);
  const isAsking = useApprovalCall() === tool.toolCallId;
  return (
    <AgentToolBlockFrame
      title={formatToolDisplayName(toolNameOf(tool), text)}
      expanded={opened || isAsking}
      running={isRunningTool(tool)}
      failed={failed}
      awaitingApproval={isAsking}
      onToggle={() => setOpened(!opened)}
    >
      {isAsking ? (
        <ToolQuestion tool={tool} />
      ) : (
        opened && (
          <div className="pt-1.5 empty:hidden">
            <ToolBody tool={tool} />
          </div>
        )
      )}
    </AgentToolBlockFrame>
  );
}, dequal);

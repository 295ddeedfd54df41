import { dequal } from "dequal";
import { memo, useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { showControlCharacters } from "@/renderer/kit/controlCharacters";
import { isIncompleteToolPart, type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";
import { ActionLine, AgentToolBlockFrame } from "./AgentToolBlockFrame";
import { useAskedCall, useCallQuestion } from "./callQuestion";
import { formatToolDisplayName } from "./toolNames";
import { subjectOfCall, toolActionPreview, toolDetail, toolResultText } from "./toolTexts";

interface OutputProps {
  text: string;
  failed?: boolean;
  /** Stands at the lower edge as long as there is more of the text below. */
  more?: string;
}

export function Output({ text, failed = false, more }: OutputProps) {
  if (!text) return null;
  return (
    <pre
      // biome-ignore lint/a11y/noNoninteractiveTabindex: a long text is scrolled by keys, too
      tabIndex={0}
      data-more={more}
      className={cn(
        "mx-2.5 mb-2.5 max-h-56 overflow-auto whitespace-pre-wrap wrap-anywhere rounded-md bg-surface-secondary px-2.5 py-2 font-mono text-xs/relaxed",
        more &&
          "[container-type:scroll-state] after:invisible after:sticky after:-bottom-2 after:-mt-[1lh] after:block after:border-t after:bg-surface-secondary after:font-sans after:content-[attr(data-more)] [@container_scroll-state(scrollable:bottom)]:after:visible",
        failed && "text-destructive",
      )}
    >
      {showControlCharacters(text)}
    </pre>
  );
}

function ToolBody({ tool }: { tool: ToolPart }) {
  return (
    <>
      <Output text={toolActionPreview(tool)} />
      <Output text={toolResultText(tool)} failed={tool.state === "output-error"} />
      <Output text={toolDetail(tool)} />
    </>
  );
}

/** One call of a tool. While the user is asked about it, it stays open and holds the answers. */
export const DesktopToolBlock = memo(function DesktopToolBlock({ tool }: { tool: ToolPart }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const failed = tool.state === "output-error";
  const [opened, setOpened] = useState(failed);
  const CallQuestion = useCallQuestion();
  const isAsking = useAskedCall() === tool.toolCallId;
  const expanded = opened || isAsking;
  const subject = subjectOfCall(tool);
  return (
    <AgentToolBlockFrame
      title={formatToolDisplayName(toolNameOf(tool), text)}
      aside={!expanded && subject && <ActionLine {...subject} />}
      expanded={expanded}
      running={isIncompleteToolPart(tool)}
      failed={failed}
      awaitingApproval={isAsking}
      onToggle={() => setOpened(!opened)}
    >
      {isAsking ? (
        <CallQuestion tool={tool} />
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

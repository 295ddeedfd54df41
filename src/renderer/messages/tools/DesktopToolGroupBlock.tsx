import { useEffect, useState } from "react";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { isIncompleteToolPart, type ToolPart, toolNameOf } from "@/renderer/messages/chatMessage";
import { ActionLine, AgentToolBlockFrame } from "./AgentToolBlockFrame";
import { useAskedCall } from "./callQuestion";
import { DesktopToolBlock } from "./DesktopToolBlock";
import { formatToolDisplayName } from "./toolNames";
import { subjectOfCall } from "./toolTexts";

/** Calls that follow one another, folded into one block as soon as there are two. */
export function DesktopToolGroupBlock({ tools }: { tools: ToolPart[] }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const askedCall = useAskedCall();
  const [opened, setOpened] = useState(false);
  const running = tools.some(isIncompleteToolPart);
  const isAsking = tools.some(({ toolCallId }) => toolCallId === askedCall);
  const expanded = opened || isAsking;

  useEffect(() => {
    if (!running) setOpened(false);
  }, [running]);

  const blocks = tools.map((tool) => <DesktopToolBlock key={tool.toolCallId} tool={tool} />);
  const latest = tools.at(-1);
  if (!latest || tools.length === 1) return blocks;

  const tellsLatest = running && !expanded;
  const title = tellsLatest
    ? formatToolDisplayName(toolNameOf(latest), text)
    : formatDesktopAgentMessage(text.toolCallsCount, { count: tools.length });
  const subject = tellsLatest && subjectOfCall(latest);
  return (
    <AgentToolBlockFrame
      title={title}
      aside={subject && <ActionLine {...subject} />}
      expanded={expanded}
      running={running}
      failed={tools.some(({ state }) => state === "output-error")}
      awaitingApproval={isAsking}
      onToggle={() => setOpened(!opened)}
    >
      {expanded && (
        <div className="pl-4.5 [&>section]:rounded-none [&>section]:border-0">{blocks}</div>
      )}
    </AgentToolBlockFrame>
  );
}

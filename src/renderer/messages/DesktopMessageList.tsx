import { startTransition, useEffect, useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { ReplyPlaceholder } from "./AgentStatus";
import type { UiMessage } from "./chatMessage";
import type { LocalCliExecutionStatus } from "./DesktopMessageRow";
import { type Conversation, MessageRows } from "./MessageRows";
import { findApprovalPlace } from "./tools/approvalPlace";
import { useDesktopLocalApprovalContext } from "./tools/localApproval";
import { TurnRunningProvider } from "./turnRunning";

interface DesktopMessageListProps extends Conversation {
  messages: UiMessage[];
  /** A turn of this conversation runs. */
  isStreaming: boolean;
  localCliExecutionStatus?: LocalCliExecutionStatus | null;
}

/**
 * Rows are drawn in groups, and only the group that has changed is looked at: a growing answer
 * costs the same after a thousand messages as after one.
 */
const GROUP_SIZE = 20;

/** The newest messages are there at once; the others follow while nothing else waits. */
function useFirstDrawnGroup(count: number) {
  const [first, setFirst] = useState(count - 2);
  useEffect(() => {
    if (first > 0) startTransition(() => setFirst(first - 1));
  }, [first]);
  return first;
}

function MessageGroups(props: DesktopMessageListProps) {
  const { messages, isStreaming, localCliExecutionStatus = null, ...conversation } = props;
  const approval = useDesktopLocalApprovalContext();
  const approvalPlace = findApprovalPlace(messages, approval?.pending);
  const isAnswering = isStreaming && messages.at(-1)?.role === "assistant";
  const count = Math.ceil(messages.length / GROUP_SIZE);
  const firstDrawn = useFirstDrawnGroup(count);

  return Array.from({ length: count }, (_, group) => {
    const holdsAnswer = isAnswering && group === count - 1;
    const start = group * GROUP_SIZE;
    return (
      <MessageRows
        key={start}
        {...conversation}
        messages={messages.slice(start, start + GROUP_SIZE)}
        previous={messages[start - 1]}
        approvalPlace={approvalPlace}
        isDrawn={group >= firstDrawn}
        isAnswering={holdsAnswer}
        execution={holdsAnswer ? localCliExecutionStatus : null}
      />
    );
  });
}

export function DesktopMessageList(props: DesktopMessageListProps) {
  const { messages, isStreaming, localCliExecutionStatus, agent } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const status = localCliExecutionStatus ?? (isStreaming ? { text: text.thinking } : null);
  const hasAnswer = messages.at(-1)?.role === "assistant";
  return (
    <TurnRunningProvider value={isStreaming}>
      <MessageGroups key={messages[0]?.id} {...props} />
      {status && !hasAnswer && <ReplyPlaceholder agent={agent} status={status} />}
    </TurnRunningProvider>
  );
}

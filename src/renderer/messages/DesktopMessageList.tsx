import type { AvatarSubject } from "@/renderer/client/DesktopAgentAvatar";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { ReplyPlaceholder } from "./AgentStatus";
import type { UiMessage } from "./chatMessage";
import type { ConversationAgent, LocalCliExecutionStatus } from "./DesktopMessageRow";
import { MessageRows } from "./MessageRows";
import { findApprovalPlace } from "./tools/approvalPlace";
import { useDesktopLocalApprovalContext } from "./tools/localApproval";
import { TurnRunningProvider } from "./turnRunning";

export interface Conversation {
  sessionId: string | null;
  agent: ConversationAgent;
  user: AvatarSubject;
  /** Of `createMessageTimes`. This and the next stay the same functions while an answer arrives. */
  resolveMessageCreatedAt(messageId: string, createdAt?: string): string;
  /** Missing where answers cannot be made anew. */
  onRegenerate?(messageId: string): void;
}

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

export function DesktopMessageList(props: DesktopMessageListProps) {
  const { messages, isStreaming, localCliExecutionStatus = null, ...conversation } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const approval = useDesktopLocalApprovalContext();
  const approvalPlace = findApprovalPlace(messages, approval?.pending);
  const isAnswering = isStreaming && messages.at(-1)?.role === "assistant";
  const status = localCliExecutionStatus ?? (isStreaming ? { text: text.thinking } : null);

  const groups = [];
  for (let start = 0; start < messages.length; start += GROUP_SIZE) {
    const isLast = start + GROUP_SIZE >= messages.length;
    groups.push(
      <MessageRows
        key={start}
        {...conversation}
        messages={messages.slice(start, start + GROUP_SIZE)}
        previous={messages[start - 1]}
        approvalPlace={approvalPlace}
        isAnswering={isLast && isAnswering}
        execution={isLast && isAnswering ? localCliExecutionStatus : null}
      />,
    );
  }
  return (
    <TurnRunningProvider value={isStreaming}>
      {groups}
      {status && !isAnswering && <ReplyPlaceholder agent={conversation.agent} status={status} />}
    </TurnRunningProvider>
  );
}

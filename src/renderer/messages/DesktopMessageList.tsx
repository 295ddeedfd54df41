import { startTransition, useEffect, useEffectEvent, useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { say } from "@/renderer/kit/spoken";
import { type AgentStatus, ReplyPlaceholder } from "./AgentStatus";
import type { UiMessage } from "./chatMessage";
import type { LocalCliExecutionStatus } from "./DesktopMessageRow";
import { MessageSpan, type SharedRowProps } from "./MessageSpan";
import { TurnRunningProvider } from "./turnRunning";

interface DesktopMessageListProps extends SharedRowProps {
  messages: UiMessage[];
  /** A turn of this conversation runs. */
  isStreaming: boolean;
  localCliExecutionStatus?: LocalCliExecutionStatus | null;
}

const DRAWN_TOGETHER = 20;
const SPANS = [100, DRAWN_TOGETHER];

/**
 * How many of the earliest messages are not drawn yet. The newest are there at once; the others
 * follow while nothing else waits.
 */
function useUndrawn(count: number) {
  const [undrawn, setUndrawn] = useState(count - (count % DRAWN_TOGETHER) - DRAWN_TOGETHER);
  useEffect(() => {
    if (undrawn > 0) startTransition(() => setUndrawn(undrawn - DRAWN_TOGETHER));
  }, [undrawn]);
  return undrawn;
}

function Messages(props: DesktopMessageListProps) {
  const { isStreaming, localCliExecutionStatus = null, ...conversation } = props;
  const { messages } = conversation;
  return (
    <MessageSpan
      {...conversation}
      sizes={SPANS}
      undrawn={useUndrawn(messages.length)}
      isAnswering={isStreaming && messages.at(-1)?.role === "assistant"}
      execution={localCliExecutionStatus}
    />
  );
}

export function DesktopMessageList(props: DesktopMessageListProps) {
  const { messages, isStreaming, localCliExecutionStatus, agent } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const status: AgentStatus | null =
    localCliExecutionStatus ?? (isStreaming ? { text: text.thinking } : null);
  const hasAnswer = messages.at(-1)?.role === "assistant";

  const sayStatus = useEffectEvent(() => say(status?.label ?? text.thinking));
  useEffect(() => {
    if (isStreaming) return sayStatus();
  }, [isStreaming]);

  return (
    <TurnRunningProvider value={isStreaming}>
      {messages.length > 0 && <Messages {...props} />}
      {status && !hasAnswer && <ReplyPlaceholder agent={agent} status={status} />}
    </TurnRunningProvider>
  );
}

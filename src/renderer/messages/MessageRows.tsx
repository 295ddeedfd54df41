import { dequal } from "dequal";
import { memo } from "react";
import type { UiMessage } from "./chatMessage";
import type { Conversation } from "./DesktopMessageList";
import { DesktopMessageRow, type LocalCliExecutionStatus } from "./DesktopMessageRow";
import type { ApprovalPlace } from "./tools/approvalPlace";

interface MessageRowsProps extends Conversation {
  messages: UiMessage[];
  /** The message before the first of these. */
  previous?: UiMessage;
  approvalPlace: ApprovalPlace | null;
  /** The last of these is being written. */
  isAnswering: boolean;
  execution: LocalCliExecutionStatus | null;
}

/** Some messages that follow one another. */
export const MessageRows = memo(function MessageRows(props: MessageRowsProps) {
  const { messages, approvalPlace, isAnswering, execution, resolveMessageCreatedAt } = props;
  const timeOf = ({ id, metadata }: UiMessage) => resolveMessageCreatedAt(id, metadata?.createdAt);

  let previous = props.previous;
  return messages.map((message, index) => {
    const isWriting = isAnswering && index === messages.length - 1;
    // Of several answers in a row only the first can be made anew.
    const canRegenerate = message.role === "assistant" && previous?.role === "user" && !isWriting;
    const row = (
      <DesktopMessageRow
        key={message.id}
        message={message}
        sessionId={props.sessionId}
        agent={props.agent}
        user={props.user}
        createdAt={timeOf(message)}
        previousCreatedAt={previous && timeOf(previous)}
        isWriting={isWriting}
        execution={isWriting ? execution : null}
        approvalCallId={approvalPlace?.messageId === message.id ? approvalPlace.toolCallId : null}
        onRegenerate={canRegenerate ? props.onRegenerate : undefined}
      />
    );
    previous = message;
    return row;
  });
}, dequal);

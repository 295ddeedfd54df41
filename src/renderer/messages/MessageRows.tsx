import { dequal } from "dequal";
import { memo } from "react";
import type { AvatarSubject } from "@/renderer/client/DesktopAgentAvatar";
import type { UiMessage } from "./chatMessage";
import {
  type ConversationAgent,
  DesktopMessageRow,
  type LocalCliExecutionStatus,
} from "./DesktopMessageRow";
import type { ApprovalPlace } from "./tools/approvalPlace";

/** What all rows of a conversation have in common. */
export interface Conversation {
  sessionId: string | null;
  agent: ConversationAgent;
  user: AvatarSubject;
  /** Of `createMessageTimes`. This and the next stay the same functions while an answer arrives. */
  resolveMessageCreatedAt(messageId: string, createdAt?: string): string;
  /** Missing where answers cannot be made anew. */
  onRegenerate?(messageId: string): void;
}

interface MessageRowsProps extends Conversation {
  messages: UiMessage[];
  /** The message before the first of these. */
  previous?: UiMessage;
  approvalPlace: ApprovalPlace | null;
  /** Until then they only hold their place. */
  isDrawn: boolean;
  /** The last of these is being written. */
  isAnswering: boolean;
  execution: LocalCliExecutionStatus | null;
}

/** A guess, for as long as the browser has not measured them. */
const ROW_HEIGHT = 120;

/** Some messages that follow one another. The browser leaves them alone while they are far away. */
export const MessageRows = memo(function MessageRows(props: MessageRowsProps) {
  const { messages, approvalPlace, isAnswering, execution, resolveMessageCreatedAt } = props;
  const timeOf = ({ id, metadata }: UiMessage) => resolveMessageCreatedAt(id, metadata?.createdAt);
  const height = messages.length * ROW_HEIGHT;
  if (!props.isDrawn) return <div style={{ height }} />;

  return (
    <div
      // The margin is for focus rings at the edge.
      className="[content-visibility:auto] [overflow-clip-margin:0.25rem]"
      style={{ containIntrinsicHeight: `auto ${height}px` }}
    >
      {messages.map((message, index) => {
        const previous = messages[index - 1] ?? props.previous;
        const isWriting = isAnswering && index === messages.length - 1;
        // Of several answers in a row only the first can be made anew.
        const canRegenerate =
          message.role === "assistant" && previous?.role === "user" && !isWriting;
        return (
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
            approvalCallId={
              approvalPlace?.messageId === message.id ? approvalPlace.toolCallId : null
            }
            onRegenerate={canRegenerate ? props.onRegenerate : undefined}
          />
        );
      })}
    </div>
  );
}, dequal);

import { dequal } from "dequal";
import { memo } from "react";
import type { AvatarSubject } from "@/renderer/client/pictures/DesktopAgentAvatar";
import type { ConversationAgent } from "./AgentStatus";
import type { UiMessage } from "./chatMessage";
import { DesktopMessageRow, type LocalCliExecutionStatus } from "./DesktopMessageRow";
import type { AskedCall } from "./tools/callQuestion";

/** What all rows of a conversation have in common. */
export interface SharedRowProps {
  sessionId: string | null;
  agent: ConversationAgent;
  user: AvatarSubject;
  /** Of `createMessageTimes`. This and the next stay the same functions while an answer arrives. */
  resolveMessageCreatedAt(messageId: string, createdAt?: string): string;
  askedCall: AskedCall | null;
  /** Missing where answers cannot be made anew. */
  onRegenerate?(messageId: string): void;
}

interface MessageSpanProps extends SharedRowProps {
  messages: UiMessage[];
  /** The message before the first of these. */
  previous?: UiMessage;
  /** How many of the messages, from the first, only hold their place yet. */
  undrawn: number;
  /** The last of these is being written. */
  isAnswering: boolean;
  execution: LocalCliExecutionStatus | null;
  /** How many messages a span within this one has, and one within that. */
  sizes: number[];
}

function Rows(props: MessageSpanProps) {
  const { messages, askedCall, isAnswering, execution, resolveMessageCreatedAt } = props;
  const timeOf = ({ id, metadata }: UiMessage) => resolveMessageCreatedAt(id, metadata?.createdAt);
  return messages.map((message, index) => {
    const previous = messages[index - 1] ?? props.previous;
    const isWriting = isAnswering && index === messages.length - 1;
    // Of several answers in a row only the first can be made anew.
    const canRegenerate = message.role === "assistant" && previous?.role === "user" && !isWriting;
    return (
      <DesktopMessageRow
        // biome-ignore lint/suspicious/noArrayIndexKey: the service may keep a message under another id
        key={index}
        message={message}
        sessionId={props.sessionId}
        agent={props.agent}
        user={props.user}
        createdAt={timeOf(message)}
        previousCreatedAt={previous && timeOf(previous)}
        isWriting={isWriting}
        execution={isWriting ? execution : null}
        askedCallId={askedCall?.messageId === message.id ? askedCall.toolCallId : null}
        onRegenerate={canRegenerate ? props.onRegenerate : undefined}
      />
    );
  });
}

function Spans({ sizes: [size = 1, ...sizes], ...props }: MessageSpanProps) {
  const { messages, undrawn } = props;
  return Array.from({ length: Math.ceil(messages.length / size) }, (_, index) => {
    const start = index * size;
    const isLast = start + size >= messages.length;
    return (
      <MessageSpan
        {...props}
        key={start}
        sizes={sizes}
        messages={messages.slice(start, start + size)}
        previous={messages[start - 1] ?? props.previous}
        undrawn={Math.min(Math.max(undrawn - start, 0), size)}
        isAnswering={isLast && props.isAnswering}
        execution={isLast ? props.execution : null}
      />
    );
  });
}

function isSameSpan(before: MessageSpanProps, after: MessageSpanProps) {
  const { messages, ...others } = before;
  const { messages: now, ...rest } = after;
  const isSame = messages.length === now.length && messages.every((one, at) => one === now[at]);
  return isSame && dequal(others, rest);
}

/** A guess, for as long as the browser has not measured them. */
const ROW_HEIGHT = 120;

/**
 * Messages that follow one another. Long conversations have spans within spans, so that a growing
 * answer costs in them what it costs in a new one: only the span that has changed is looked at,
 * and the browser leaves those alone that are far away.
 */
export const MessageSpan = memo(function MessageSpan(props: MessageSpanProps) {
  const height = props.messages.length * ROW_HEIGHT;
  if (props.undrawn >= props.messages.length) return <div style={{ height }} />;
  const Content = props.sizes.length > 0 ? Spans : Rows;
  return (
    <div
      // Numbers of long lists hang out of the text.
      className="-mx-2 px-2 [content-visibility:auto]"
      style={{ containIntrinsicHeight: `auto ${height}px` }}
    >
      <Content {...props} />
    </div>
  );
}, isSameSpan);

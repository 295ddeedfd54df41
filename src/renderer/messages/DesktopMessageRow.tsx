import { memo, useState } from "react";
import {
  type AvatarSubject,
  DesktopAgentAvatar,
} from "@/renderer/client/pictures/DesktopAgentAvatar";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { type AgentStatus, AgentStatusLine, type ConversationAgent } from "./AgentStatus";
import { useSpokenAnswer } from "./answers/spokenAnswer";
import { useElapsedSeconds } from "./answers/thinking";
import {
  messageHasRunningTool,
  messageHasVisibleAssistantBody,
  type UiMessage,
} from "./chatMessage";
import { DesktopMessageActions } from "./DesktopMessageActions";
import { DesktopMessageParts } from "./DesktopMessageParts";
import { formatDesktopAgentMessageTimestamp, isDesktopAgentTimeClusterBreak } from "./messageTimes";
import { AskedCallProvider } from "./tools/callQuestion";

/** What a coding agent on the user's computer is doing for an answer. */
export interface LocalCliExecutionStatus extends AgentStatus {
  phase: "thinking" | "tool";
}

interface DesktopMessageRowProps {
  message: UiMessage;
  sessionId: string | null;
  agent: ConversationAgent;
  user: AvatarSubject;
  createdAt: string;
  /** When the message before it was written. */
  previousCreatedAt?: string;
  /** The answer is being written. */
  isWriting?: boolean;
  execution?: LocalCliExecutionStatus | null;
  /** The tool call that the user is asked about. */
  askedCallId?: string | null;
  /** Missing where the answer cannot be made anew. */
  onRegenerate?(messageId: string): void;
}

const MessageTime = memo(function MessageTime({ createdAt }: { createdAt: string }) {
  return <time dateTime={createdAt}>{formatDesktopAgentMessageTimestamp(createdAt)}</time>;
});

/** One message with its time, its author and what can be done with it. */
export const DesktopMessageRow = memo(function DesktopMessageRow(props: DesktopMessageRowProps) {
  const { message, agent, sessionId, createdAt, execution, isWriting = false } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const isAgent = message.role === "assistant";
  const isUser = message.role === "user";
  const isTimeBreak = isDesktopAgentTimeClusterBreak(props.previousCreatedAt, createdAt);
  const time = <MessageTime createdAt={createdAt} />;
  const author = message.metadata?.cliModel?.trim() || agent.name;

  const hasBody = !isAgent || messageHasVisibleAssistantBody(message);
  const isThinking = isWriting && !messageHasRunningTool(message);
  const status = execution ?? (isThinking ? { text: text.thinking } : null);
  const secondsBefore = useElapsedSeconds(isWriting && !hasBody);
  const [isTouched, setTouched] = useState(false);
  const touch = () => setTouched(true);
  const column = useSpokenAnswer(isWriting, author);

  return (
    <>
      {isTimeBreak && (
        <p className="flex items-center gap-3 pb-5 text-muted-foreground text-xs before:h-px before:flex-1 before:bg-border after:h-px after:flex-1 after:bg-border">
          {time}
        </p>
      )}
      <article
        data-agent-message-id={message.id}
        data-role={message.role}
        aria-label={isUser ? props.user.name : author}
        onPointerEnter={touch}
        onFocus={touch}
        className="group/row relative flex gap-3 pb-5 @max-[240px]:gap-0 @max-[460px]:gap-2"
      >
        {isAgent && <DesktopAgentAvatar subject={agent} size="message" />}
        <div
          ref={column}
          className={cn("flex min-w-0 flex-1 flex-col gap-2", isUser && "items-end gap-1")}
        >
          {(isAgent || !isTimeBreak) && (
            <header
              className={cn(
                "flex max-w-full items-baseline gap-x-2 @max-[240px]:flex-wrap",
                isAgent && "-mb-1",
              )}
            >
              {isAgent && (
                <b title={author} className="truncate">
                  {author}
                </b>
              )}
              {!isTimeBreak && (
                <span aria-hidden className="whitespace-nowrap text-muted-foreground text-xs">
                  {time}
                </span>
              )}
            </header>
          )}
          {status && !hasBody ? (
            <AgentStatusLine {...status} />
          ) : (
            <AskedCallProvider value={props.askedCallId ?? null}>
              <DesktopMessageParts
                message={message}
                sessionId={sessionId}
                isStreaming={isWriting}
                secondsBefore={secondsBefore}
              />
            </AskedCallProvider>
          )}
          <DesktopMessageActions
            message={message}
            sessionId={sessionId}
            agentSlug={isAgent ? agent.slug : undefined}
            onRegenerate={props.onRegenerate}
            status={hasBody && execution?.phase !== "thinking" ? status : null}
            isTouched={isTouched && !isWriting}
          />
        </div>
        {isUser && (
          <div className={cn(!isTimeBreak && "mt-5.5")}>
            <DesktopAgentAvatar subject={props.user} size="message" />
          </div>
        )}
      </article>
    </>
  );
});

import { type ReactNode, useMemo } from "react";
import { useDesktopLocalApprovalContext } from "@/renderer/approvals/approvalContext";
import { findApprovalPlace } from "@/renderer/approvals/approvalPlace";
import { DesktopLocalApproval } from "@/renderer/approvals/DesktopLocalApproval";
import type { AvatarSubject } from "@/renderer/client/pictures/DesktopAgentAvatar";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { cn } from "@/renderer/kit/classes";
import { Waiting } from "@/renderer/kit/Status";
import type { ConversationAgent } from "@/renderer/messages/AgentStatus";
import { messageHasVisibleAssistantBody, type UiMessage } from "@/renderer/messages/chatMessage";
import { DesktopMessageList } from "@/renderer/messages/DesktopMessageList";
import { createMessageTimes } from "@/renderer/messages/messageTimes";
import type { Conversation } from "../conversation/conversation";
import { isRunning } from "../conversation/turn";
import { localCliExecutionStatus } from "../localCli/execution";
import { AgentScrollToBottom } from "../scrolling/AgentScrollToBottom";
import { useAgentScroll } from "../scrolling/useAgentScroll";
import { useAgentSplitLayout } from "../workspace/splitLayout";

const hasThoughts = ({ parts }: UiMessage) =>
  parts.some((part) => part.type === "reasoning" && part.text.trim());

/** Answers that never said anything are left out, but for the one that is on its way. */
function shownMessages(messages: UiMessage[], running: boolean) {
  const isShown = (message: UiMessage, index: number) =>
    message.role !== "assistant" ||
    (running && index === messages.length - 1) ||
    messageHasVisibleAssistantBody(message) ||
    hasThoughts(message);
  return messages.every(isShown) ? messages : messages.filter(isShown);
}

interface MessageAreaProps {
  conversation: Conversation;
  sessionId: string | null;
  agent: ConversationAgent;
  user: AvatarSubject;
  /** The coding agent that answers. */
  localCliProvider: string | null;
  /** Whether answers can be made anew. */
  canRenew: boolean;
  /** What could not be loaded, with a way out. */
  failure: ReactNode;
  /** Stands in for the messages of a chat that has none. */
  empty: ReactNode;
}

/** The messages of a pane. Of the whole pane, only this is drawn while an answer arrives. */
export function MessageArea({
  conversation,
  sessionId,
  localCliProvider,
  ...props
}: MessageAreaProps) {
  const { locale } = useLocale();
  const { loading, turn } = conversation.state.use();
  const running = isRunning(turn);
  const messages = shownMessages(conversation.messages.use(), running);
  const asked = messages.findLast(({ role }) => role === "user");
  const turnStartId = running ? (asked?.id ?? null) : null;
  const approval = useDesktopLocalApprovalContext();
  const scroll = useAgentScroll(turnStartId, approval?.place);
  // Beside others, a pane's head has its line for good.
  const isSplit = useAgentSplitLayout(({ layout }) => layout.type === "split");
  const timeOf = useMemo(createMessageTimes, []);
  const isEmpty = !loading && messages.length === 0 && !props.failure;

  return (
    <div className="relative min-h-0 flex-1">
      <section
        ref={scroll.list}
        aria-label={getDesktopAgentMessages(locale).conversationAria}
        className="size-full overflow-y-auto [container-type:inline-size_scroll-state] [scrollbar-gutter:stable_both-edges]"
      >
        {!isSplit && (
          <div
            aria-hidden
            className="sticky top-0 z-1 -mb-px h-px bg-border opacity-0 transition-opacity [@container_scroll-state(scrollable:top)]:opacity-100"
          />
        )}
        <div className="mx-auto flex min-h-full max-w-[calc(var(--reading-column)+2rem)] flex-col px-4 pt-4 transition-opacity duration-(--motion-popup) @max-[240px]:px-2 starting:opacity-0">
          {loading && (
            <Waiting className="m-auto">{getDesktopShellMessages(locale).loading}</Waiting>
          )}
          {/* In sight wherever in a long conversation the user is, where it leaves room to read. */}
          {props.failure && (
            <div className="top-4 z-1 mb-4 rounded-lg bg-background [@media(height>=600px)]:sticky">
              {props.failure}
            </div>
          )}
          {isEmpty && props.empty}
          {/* A conversation that rests stands at the end of the pane, near the composer. */}
          <div
            ref={scroll.rows}
            className={cn("pb-1.5", !scroll.hasAnchor && !isEmpty && "mt-auto")}
          >
            <DesktopMessageList
              messages={messages}
              sessionId={sessionId}
              agent={props.agent}
              user={props.user}
              isStreaming={running}
              localCliExecutionStatus={
                running && localCliProvider
                  ? localCliExecutionStatus(messages, localCliProvider, locale)
                  : null
              }
              resolveMessageCreatedAt={timeOf}
              askedCall={findApprovalPlace(messages, approval?.pending)}
              onRegenerate={props.canRenew ? conversation.renew : undefined}
            />
            <DesktopLocalApproval
              sessionId={sessionId}
              messages={messages}
              running={running || turn.phase === "unknown"}
            />
          </div>
          <div ref={scroll.spacer} aria-hidden data-agent-reading-spacer className="shrink-0" />
        </div>
        <AgentScrollToBottom visible={scroll.showFab} onPress={scroll.scrollToBottom} />
      </section>
    </div>
  );
}

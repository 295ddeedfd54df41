import {
  type AvatarSubject,
  DesktopAgentAvatar,
} from "@/renderer/client/pictures/DesktopAgentAvatar";
import { RunningText } from "@/renderer/kit/RunningText";

/** Who answers in a conversation. */
export interface ConversationAgent extends AvatarSubject {
  slug?: string;
}

/** What an agent is doing, in words. */
export interface AgentStatus {
  text: string;
  /** Stays the same while one turn runs, so that it is said once. */
  label?: string;
}

/** It moves on as the answer is written; the list of messages says it once. */
export function AgentStatusLine({ text, label }: AgentStatus) {
  return (
    <p
      role="status"
      aria-live="off"
      aria-label={label}
      className="flex h-6 items-center text-muted-foreground"
    >
      <RunningText>{text}</RunningText>
    </p>
  );
}

interface ReplyPlaceholderProps {
  agent: ConversationAgent;
  status: AgentStatus;
}

/** Stands where the answer will begin, laid out as the answer will be. */
export function ReplyPlaceholder({ agent, status }: ReplyPlaceholderProps) {
  return (
    <div
      data-agent-reply-placeholder
      className="flex gap-3 pb-5 @max-[240px]:gap-0 @max-[460px]:gap-2"
    >
      <DesktopAgentAvatar subject={agent} size="message" />
      <div className="grid min-w-0 gap-1">
        <b className="truncate">{agent.name}</b>
        <AgentStatusLine {...status} />
      </div>
    </div>
  );
}

import { useEffect, useRef, useState } from "react";
import type { PendingDesktopLocalApproval } from "@/bridge/approvals";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Badge } from "@/renderer/kit/Badge";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import { ActionLine, AgentToolBlockFrame } from "@/renderer/messages/tools/AgentToolBlockFrame";
import { ApprovalButtons } from "./ApprovalButtons";
import { type LocalApproval, useDesktopLocalApprovalContext } from "./approvalContext";
import { findApprovalPlace } from "./approvalPlace";
import { approvalTitle, previewLine } from "./approvalTexts";
import {
  followAnswer,
  forgetApprovalsOfCalls,
  forgetApprovalsOfTurn,
  useDesktopLocalApprovalStore,
} from "./localApprovals";
import { QuestionDetails } from "./QuestionDetails";
import { collectPendingApprovals, finishedCallIds } from "./streamApprovals";

interface CardProps {
  pending: PendingDesktopLocalApproval;
  approval: LocalApproval;
}

function DesktopLocalApprovalCard({ pending, approval }: CardProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const title = approvalTitle(pending, text, approval);
  const [expanded, setExpanded] = useState(true);
  return (
    // In line with the texts of the answers, beside the column of their avatars.
    <section
      aria-label={title}
      className="pt-2 pb-5 pl-13 @max-[240px]:pl-0 @max-[330px]:pl-8 @max-[460px]:pl-12"
    >
      <AgentToolBlockFrame
        title={title}
        aside={
          <>
            {expanded ? (
              <span className="flex-1" />
            ) : (
              <ActionLine command={previewLine(pending)} path={pending.relativePath} />
            )}
            <Badge>{text.localApprovalBadge}</Badge>
          </>
        }
        expanded={expanded}
        awaitingApproval
        onToggle={() => setExpanded(!expanded)}
      >
        <div ref={approval.place} className="pt-2.5">
          {expanded && <QuestionDetails pending={pending} />}
          <ApprovalButtons approval={approval} />
        </div>
      </AgentToolBlockFrame>
    </section>
  );
}

interface DesktopLocalApprovalProps {
  sessionId: string | null;
  messages: UiMessage[];
  /** A turn of the chat runs, here or elsewhere, or may still run out of sight. */
  running: boolean;
}

/** Keeps the queue in step with the answer that a chat shows. */
function useFollowedAnswer({ sessionId, messages, running }: DesktopLocalApprovalProps) {
  const answer = messages.at(-1);
  useEffect(() => {
    if (!sessionId || !running || answer?.role !== "assistant") return;
    followAnswer(sessionId, collectPendingApprovals(answer, sessionId));
  }, [sessionId, running, answer]);

  // The host may ask for a call only after the user has stopped it.
  const queue = useDesktopLocalApprovalStore(({ queue }) => queue);
  useEffect(() => {
    if (!sessionId || queue.length === 0 || answer?.role !== "assistant") return;
    forgetApprovalsOfCalls(sessionId, finishedCallIds(answer));
  }, [sessionId, queue, answer]);

  const runningSession = useRef<string>(null);
  useEffect(() => {
    if (!running && sessionId && runningSession.current === sessionId) {
      forgetApprovalsOfTurn(sessionId);
    }
    runningSession.current = running ? sessionId : null;
  }, [sessionId, running]);
}

/**
 * Stands at the end of a chat's messages. It asks there what belongs to no tool call in them; any
 * other question is answered in the block of its call.
 */
export function DesktopLocalApproval(props: DesktopLocalApprovalProps) {
  useFollowedAnswer(props);
  const approval = useDesktopLocalApprovalContext();
  const pending = approval?.pending;
  if (!pending || findApprovalPlace(props.messages, pending)) return null;
  return <DesktopLocalApprovalCard key={pending.requestId} pending={pending} approval={approval} />;
}

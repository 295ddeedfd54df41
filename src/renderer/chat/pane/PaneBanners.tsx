import { useNavigate } from "react-router";
import { replacePaneSession } from "@/renderer/client/splitLayout";
import { useForeignDesktopLocalApprovalInbox } from "@/renderer/composer/approvals/localApprovals";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { agentPath } from "../agentAddress";

interface BannerProps {
  text: string;
  action: string;
  onAct(): void;
}

function Banner({ text, action, onAct }: BannerProps) {
  return (
    <div
      role="status"
      className="mx-4 mb-2 flex shrink-0 items-center gap-3 rounded-lg border bg-surface py-1.5 pr-1.5 pl-3 text-xs"
    >
      <p className="min-w-0 flex-1">{text}</p>
      <Button variant="outline" size="xs" onClick={onAct}>
        {action}
      </Button>
    </div>
  );
}

interface OtherComputerBannerProps {
  displayName: string;
  onNewChat(): void;
}

/** The chat's tools run on another computer than this. */
export function OtherComputerBanner({ displayName, onNewChat }: OtherComputerBannerProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  return (
    <Banner
      text={formatDesktopAgentMessage(text.wrongHostBanner, { displayName })}
      action={text.wrongHostNewChat}
      onAct={onNewChat}
    />
  );
}

interface WaitingApprovalsBannerProps {
  paneId: string;
  sessionId: string | null;
}

/** Leads to other chats in which the user is asked something. */
export function WaitingApprovalsBanner({ paneId, sessionId }: WaitingApprovalsBannerProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const { count, firstSessionId } = useForeignDesktopLocalApprovalInbox(sessionId);
  const navigate = useNavigate();
  if (count === 0 || !firstSessionId) return null;

  function open(waiting: string) {
    replacePaneSession({ targetPaneId: paneId, sessionId: waiting });
    void navigate(agentPath(waiting));
  }

  return (
    <Banner
      text={formatDesktopAgentMessage(text.localApprovalInboxBanner, { count })}
      action={text.localApprovalInboxOpen}
      onAct={() => open(firstSessionId)}
    />
  );
}

import { useForeignDesktopLocalApprovalInbox } from "@/renderer/approvals/localApprovals";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { replacePaneSession, useShownSessionIds } from "../workspace/splitLayout";
import { PaneNotice } from "./PaneNotice";

interface OtherComputerBannerProps {
  displayName: string;
  onNewChat(): void;
}

/** The chat's tools run on another computer than this. */
export function OtherComputerBanner({ displayName, onNewChat }: OtherComputerBannerProps) {
  const text = getDesktopAgentMessages(useLocale().locale);
  return (
    <PaneNotice
      text={formatDesktopAgentMessage(text.wrongHostBanner, { displayName })}
      action={text.wrongHostNewChat}
      onAct={onNewChat}
    />
  );
}

/** Leads to chats out of sight in which the user is asked something. */
export function WaitingApprovalsBanner({ paneId }: { paneId: string }) {
  const text = getDesktopAgentMessages(useLocale().locale);
  const { count, firstSessionId } = useForeignDesktopLocalApprovalInbox(useShownSessionIds());
  if (!firstSessionId) return null;

  return (
    <PaneNotice
      text={formatDesktopAgentMessage(text.localApprovalInboxBanner, { count })}
      action={text.localApprovalInboxOpen}
      onAct={() => replacePaneSession({ targetPaneId: paneId, sessionId: firstSessionId })}
    />
  );
}

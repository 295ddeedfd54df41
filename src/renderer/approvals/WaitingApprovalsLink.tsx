import { Hand } from "lucide-react";
import { useEffect } from "react";
import { Link } from "react-router";
import { buildChatPath } from "@/renderer/client/links/inAppPaths";
import { formatDesktopAgentMessage, getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { buttonVariants } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { SpokenStatus } from "@/renderer/kit/Status";
import {
  ensureDesktopLocalApprovalIpc,
  useForeignDesktopLocalApprovalInbox,
} from "./localApprovals";

/** Leads to where an agent asks the user, who sees no chat now. Its question does not wait long. */
export function WaitingApprovalsLink() {
  const text = getDesktopAgentMessages(useLocale().locale);
  const { count, firstSessionId } = useForeignDesktopLocalApprovalInbox([]);
  const waiting = formatDesktopAgentMessage(text.localApprovalInboxBanner, { count });
  useEffect(() => {
    ensureDesktopLocalApprovalIpc();
    void window.api?.localExecutor.setFocusedSession({ sessionId: null });
  }, []);
  return (
    <SpokenStatus>
      {firstSessionId && (
        <Link
          to={buildChatPath(firstSessionId)}
          title={waiting}
          className={cn(
            buttonVariants({ variant: "outline", size: "xs" }),
            "border-bead-warning/55 bg-bead-warning/9",
          )}
        >
          <Hand aria-hidden />
          <span className="max-lg:sr-only">{waiting}</span>
        </Link>
      )}
    </SpokenStatus>
  );
}

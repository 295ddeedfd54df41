import { Flag, RefreshCw } from "lucide-react";
import { useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { CopyButton } from "@/renderer/kit/CopyButton";
import { cn } from "@/renderer/kit/classes";
import { IconButton } from "@/renderer/kit/IconButton";
import { type AgentStatus, AgentStatusLine } from "./AgentStatus";
import type { UiMessage } from "./chatMessage";
import { DesktopMessageFeedbackDialog } from "./DesktopMessageFeedbackDialog";
import { readableMessageText } from "./messageText";
import { useIsTurnRunning } from "./turnRunning";

interface ButtonsProps {
  message: UiMessage;
  sessionId: string | null;
  agentSlug?: string;
  /** Missing where the answer cannot be made anew. */
  onRegenerate?(messageId: string): void;
}

function Buttons({ message, sessionId, agentSlug, onRegenerate }: ButtonsProps) {
  const names = getAgentChatUiMessages(useLocale().locale);
  const isTurnRunning = useIsTurnRunning();
  /** Undefined until the user has reported something: few answers need the dialog. */
  const [reporting, setReporting] = useState<boolean>();
  const written = readableMessageText(message);
  const reportedSession = message.role === "assistant" && sessionId?.trim();
  return (
    <>
      {written.trim() && (
        <CopyButton
          text={written}
          label={names.messageCopyAriaLabel}
          copiedLabel={names.messageCopiedAriaLabel}
        />
      )}
      {onRegenerate && (
        <IconButton
          size="icon-xs"
          label={names.messageRegenerateLabel}
          aria-label={names.messageRegenerateAriaLabel}
          disabled={isTurnRunning}
          onClick={() => onRegenerate(message.id)}
        >
          <RefreshCw />
        </IconButton>
      )}
      {reportedSession && (
        <IconButton
          size="icon-xs"
          label={names.messageFeedbackMenuAriaLabel}
          onClick={() => setReporting(true)}
        >
          <Flag />
        </IconButton>
      )}
      {reportedSession && reporting !== undefined && (
        <DesktopMessageFeedbackDialog
          open={reporting}
          onOpenChange={setReporting}
          sessionId={reportedSession}
          messageId={message.id}
          runId={message.metadata?.runId}
          agentSlug={agentSlug}
        />
      )}
    </>
  );
}

interface DesktopMessageActionsProps extends ButtonsProps {
  /** Takes the place of the buttons while the answer is written. */
  status: AgentStatus | null;
  /** Most messages are only read, and their buttons cost more to draw than they do. */
  isTouched: boolean;
}

/** What can be done with a message, at its foot. It shows while the row is pointed at. */
export function DesktopMessageActions(props: DesktopMessageActionsProps) {
  const { status, isTouched, ...message } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  return (
    <div
      role="toolbar"
      aria-label={text.messageActionsAria}
      // The keyboard reaches the toolbar first, which brings its buttons.
      tabIndex={isTouched ? -1 : 0}
      className={cn(
        "absolute bottom-0 flex h-5 items-center",
        !status &&
          "-mx-1.5 pointer-events-none opacity-0 group-focus-within/row:pointer-events-auto group-focus-within/row:opacity-100 group-hover/row:pointer-events-auto group-hover/row:opacity-100",
      )}
    >
      {status && <AgentStatusLine {...status} />}
      {!status && isTouched && <Buttons {...message} />}
    </div>
  );
}

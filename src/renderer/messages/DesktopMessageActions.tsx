import { Check, Copy, Flag, RefreshCw } from "lucide-react";
import { useState } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { useCopying } from "@/renderer/kit/copying";
import { IconButton } from "@/renderer/kit/IconButton";
import type { UiMessage } from "./chatMessage";
import { DesktopMessageFeedbackDialog } from "./DesktopMessageFeedbackDialog";
import { readableMessageText } from "./messageText";
import { useIsTurnRunning } from "./turnRunning";

const COPIED_MS = 2000;

function CopyButton({ text: written }: { text: string }) {
  const { locale } = useLocale();
  const text = getDesktopAgentMessages(locale);
  const names = getAgentChatUiMessages(locale);
  const { copied, copy } = useCopying(COPIED_MS);
  return (
    <IconButton
      size="icon-xs"
      label={copied ? text.copied : text.copy}
      aria-label={copied ? names.messageCopiedAriaLabel : names.messageCopyAriaLabel}
      onClick={() => copy(written)}
    >
      {copied ? <Check className="text-success" /> : <Copy />}
    </IconButton>
  );
}

interface DesktopMessageActionsProps {
  message: UiMessage;
  sessionId: string | null;
  agentSlug?: string;
  /** Missing where the answer cannot be made anew. */
  onRegenerate?(messageId: string): void;
}

export function DesktopMessageActions(props: DesktopMessageActionsProps) {
  const { message, sessionId, onRegenerate } = props;
  const { locale } = useLocale();
  const names = getAgentChatUiMessages(locale);
  /** Undefined until the user has reported something: few answers need the dialog. */
  const [reporting, setReporting] = useState<boolean>();
  const isTurnRunning = useIsTurnRunning();
  const written = readableMessageText(message);
  const reportedSession = message.role === "assistant" && sessionId?.trim();
  return (
    <>
      {written.trim() && <CopyButton text={written} />}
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
          agentSlug={props.agentSlug}
        />
      )}
    </>
  );
}

import { useState } from "react";
import { submitAgentChatFeedback } from "@/renderer/client/chats/chatFeedback";
import { carryOut } from "@/renderer/client/orders";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "@/renderer/kit/Dialog";
import { alert } from "@/renderer/kit/questions";
import { Textarea } from "@/renderer/kit/Textarea";

interface DesktopMessageFeedbackDialogProps {
  open: boolean;
  onOpenChange(open: boolean): void;
  sessionId: string;
  messageId: string;
  runId?: string;
  agentSlug?: string;
}

const filled = (text: string | undefined) => text?.trim() || undefined;

/** Reports an answer to the makers of the product, with a note if the user likes. */
export function DesktopMessageFeedbackDialog(props: DesktopMessageFeedbackDialogProps) {
  const { open, onOpenChange, sessionId } = props;
  const text = getAgentChatUiMessages(useLocale().locale);
  const [note, setNote] = useState("");
  const sending = useAction();

  async function send() {
    const report = () =>
      submitAgentChatFeedback({
        sessionId: sessionId.trim(),
        runId: filled(props.runId),
        agentSlug: filled(props.agentSlug),
        messageId: filled(props.messageId),
        note: filled(note),
        clientPlatform: "electron",
      });
    try {
      // One report too many is better than none.
      await carryOut(report, report);
    } catch (error) {
      console.error("Failed to submit agent feedback:", error);
      throw error;
    }
    setNote("");
    onOpenChange(false);
    void alert(text.messageFeedbackSuccess);
  }

  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent showCloseButton={false}>
        <form
          onSubmit={(event) => {
            event.preventDefault();
            void sending.run(send);
          }}
        >
          <DialogHeader>
            <DialogTitle>{text.messageFeedbackDialogTitle}</DialogTitle>
            <DialogDescription className="select-text">
              {text.messageFeedbackDialogDescription(sessionId)}
            </DialogDescription>
          </DialogHeader>
          <Textarea
            rows={4}
            maxLength={500}
            value={note}
            aria-label={text.messageFeedbackDialogTitle}
            placeholder={text.messageFeedbackPlaceholder}
            onChange={(event) => setNote(event.target.value)}
          />
          {sending.error !== undefined && (
            <p role="alert" className="text-destructive">
              {text.messageFeedbackFailed}
            </p>
          )}
          <DialogFooter>
            <Button
              size="sm"
              variant="outline"
              disabled={sending.busy}
              onClick={() => onOpenChange(false)}
            >
              {text.messageFeedbackCancel}
            </Button>
            <Button type="submit" size="sm" busy={sending.busy}>
              {text.messageFeedbackSubmit}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

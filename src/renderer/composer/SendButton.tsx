import { ArrowUp } from "lucide-react";
import { useChat } from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { useLocale } from "@/renderer/i18n/locale";
import { IconButton } from "@/renderer/kit/IconButton";
import { useJustShown } from "@/renderer/kit/settled";

interface SendButtonProps {
  chatId: string;
  isStreaming: boolean;
  onSubmit(): void;
  onStop(): void;
}

/** Sends the draft, or stops the turn that runs. */
export function SendButton(props: SendButtonProps) {
  const { chatId, isStreaming, onSubmit, onStop } = props;
  const { locale } = useLocale();
  const chatText = getAgentChatUiMessages(locale);
  const isReady = useChat(
    chatId,
    ({ text, files, uploads }) => uploads.length === 0 && (text.trim() !== "" || files.length > 0),
  );
  // A turn may end just when it is to be stopped, and the draft may be half written.
  const justShown = useJustShown(isStreaming ? "stop" : "send");

  if (isStreaming) {
    return (
      // Its own element, which hands the focus on when it goes.
      <IconButton
        key="stop"
        variant="secondary"
        label={chatText.stopGenerationLabel}
        aria-label={chatText.stopGenerationAriaLabel}
        className="rounded-lg"
        onClick={onStop}
      >
        <span className="size-2.5 rounded-[2px] border-5 border-current" />
      </IconButton>
    );
  }
  return (
    <IconButton
      variant="default"
      label={getDesktopAgentMessages(locale).send}
      className="rounded-lg aria-disabled:hover:bg-primary"
      disabled={!isReady || justShown}
      // The text box keeps the focus, and an input method the word that it composes.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onSubmit}
    >
      <ArrowUp aria-hidden />
    </IconButton>
  );
}

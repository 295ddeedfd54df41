import type { RefObject } from "react";
import { changeChat, useChat } from "@/renderer/client/chats/chatRecords";
import { DesktopComposer, type DesktopComposerHandle } from "@/renderer/composer/DesktopComposer";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import type { Conversation } from "../conversation/conversation";
import { isRunning } from "../conversation/turn";
import { useHostOffline } from "../desktopHost";
import { type AgentSplitLeaf, focusPane } from "../workspace/splitLayout";
import { PaneNotice } from "./PaneNotice";
import type { usePaneAgent } from "./usePaneAgent";

interface PaneComposerProps {
  composer: RefObject<DesktopComposerHandle | null>;
  pane: AgentSplitLeaf;
  isFocused: boolean;
  answering: ReturnType<typeof usePaneAgent>;
  conversation: Conversation;
}

/** The model of the coding agent that answers, as soon as it has told. */
const modelIn = (messages: UiMessage[]) =>
  messages.findLast(({ metadata }) => metadata?.cliModel?.trim())?.metadata?.cliModel ?? null;

/** The foot of a pane: what went wrong last, and the composer. */
export function PaneComposer(props: PaneComposerProps) {
  const { answering, conversation } = props;
  const { paneId, chatId } = props.pane;
  const { session, isLocalCli } = answering;
  const { turn, error } = conversation.state.use();
  const codingAgent = {
    name: answering.localCliProvider,
    model: conversation.messages.use((messages) => (isLocalCli ? modelIn(messages) : null)),
    workspaceRoot: answering.localCliRoot,
  };
  const fileError = useChat(chatId, (chat) => chat.fileError);
  const text = getDesktopAgentMessages(useLocale().locale);
  const isHostOffline = useHostOffline(session);
  const failure = fileError ?? error;

  function clearErrors() {
    changeChat(chatId, { fileError: null });
    conversation.clearError();
  }

  return (
    <>
      {failure && (
        <PaneNotice isError text={failure} action={text.clearError} onAct={clearErrors} />
      )}
      <DesktopComposer
        ref={props.composer}
        chatId={chatId}
        isFocused={props.isFocused}
        onRequestFocus={() => focusPane(paneId)}
        codingAgent={isLocalCli ? codingAgent : null}
        isHostOffline={isHostOffline}
        isStreaming={isRunning(turn)}
        onSend={conversation.send}
        onStop={conversation.stop}
      />
    </>
  );
}

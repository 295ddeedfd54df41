import { type RefObject, useEffect } from "react";
import { changeChat, useChat } from "@/renderer/client/chats/chatRecords";
import { DesktopComposer, type DesktopComposerHandle } from "@/renderer/composer/DesktopComposer";
import { attachFiles, removeFile } from "@/renderer/composer/draftFiles";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import type { UiMessage } from "@/renderer/messages/chatMessage";
import type { Conversation } from "../conversation/conversation";
import { isRunning } from "../conversation/turn";
import { useHostOffline } from "../desktopHost";
import { type AgentSplitLeaf, focusPane } from "../workspace/splitLayout";
import { PaneNotice } from "./PaneNotice";
import type { usePaneAgent } from "./usePaneAgent";
import type { usePaneSettings } from "./usePaneHost";
import { useRemoteControl } from "./useRemoteControl";

interface PaneComposerProps {
  composer: RefObject<DesktopComposerHandle | null>;
  pane: AgentSplitLeaf;
  isFocused: boolean;
  answering: ReturnType<typeof usePaneAgent>;
  conversation: Conversation;
  settings: ReturnType<typeof usePaneSettings>;
}

/** The model of the coding agent that answers, as soon as it has told. */
const modelIn = (messages: UiMessage[]) =>
  messages.findLast(({ metadata }) => metadata?.cliModel?.trim())?.metadata?.cliModel ?? null;

/** The foot of a pane: what went wrong last, and the composer. */
export function PaneComposer(props: PaneComposerProps) {
  const { answering, conversation, settings } = props;
  const { paneId, chatId } = props.pane;
  const { session, isLocalCli } = answering;
  const { turn, error } = conversation.state.use();
  const cliModel = conversation.messages.use((messages) => (isLocalCli ? modelIn(messages) : null));
  const files = useChat(chatId, (chat) => chat.files);
  const isUploading = useChat(chatId, ({ uploads }) => uploads.length > 0);
  const fileError = useChat(chatId, (chat) => chat.fileError);
  const text = getDesktopAgentMessages(useLocale().locale);
  const remoteControl = useRemoteControl(session);
  const isHostOffline = useHostOffline(session);
  const failure = fileError ?? error;

  // A coding agent takes no files.
  useEffect(() => {
    if (!isLocalCli) return;
    changeChat(chatId, { files: [], uploads: [], fileError: null });
  }, [isLocalCli, chatId]);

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
        isStreaming={isRunning(turn)}
        onSend={(written) => conversation.send({ text: written, attachments: files })}
        onStop={conversation.stop}
        workspaceRoot={isLocalCli ? answering.localCliRoot : settings.workspaceRoot}
        workspaceBusy={settings.isPicking}
        onPickWorkspace={settings.pickWorkspace}
        onClearWorkspace={settings.clearWorkspace}
        permissionMode={settings.permissionMode}
        onPermissionModeChange={settings.setPermissionMode}
        boundHostLabel={session?.boundHost?.displayName}
        boundHostOffline={isHostOffline}
        showRemoteControlSwitch={Boolean(session?.boundHostId)}
        remoteControlEnabled={remoteControl.enabled}
        remoteControlBusy={remoteControl.busy}
        onRemoteControlChange={remoteControl.change}
        localCliMode={isLocalCli}
        localCliProviderLabel={answering.localCliProvider}
        localCliModel={cliModel}
        pendingAttachments={files}
        attachmentUploading={isUploading}
        onRemoveAttachment={(id) => removeFile(chatId, id)}
        onPickFiles={(picked) => void attachFiles(chatId, picked)}
      />
    </>
  );
}

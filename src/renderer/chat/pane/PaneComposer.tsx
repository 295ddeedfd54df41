import type { RefObject } from "react";
import { DesktopComposer, type DesktopComposerHandle } from "@/renderer/composer/DesktopComposer";
import { desktopComposerDraftKey } from "@/renderer/composer/drafts";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import type { PaneConversation } from "../conversation/paneConversation";
import { focusPane } from "../workspace/splitLayout";
import { PaneNotice } from "./PaneNotice";
import type { createPendingAttachments } from "./pendingAttachments";
import type { usePaneAgent } from "./usePaneAgent";
import type { usePaneSettings } from "./usePaneHost";
import { useRemoteControl } from "./useRemoteControl";

interface PaneComposerProps {
  composer: RefObject<DesktopComposerHandle | null>;
  paneId: string;
  sessionId: string | null;
  isFocused: boolean;
  answering: ReturnType<typeof usePaneAgent>;
  conversation: PaneConversation;
  attachments: ReturnType<typeof createPendingAttachments>;
  settings: ReturnType<typeof usePaneSettings>;
}

/** The foot of a pane: what went wrong last, and the composer. */
export function PaneComposer(props: PaneComposerProps) {
  const { paneId, sessionId, answering, conversation, attachments, settings } = props;
  const { session, bootstrap, isLocalCli } = answering;
  const { running, error, cliModel } = conversation.state.use();
  const pending = attachments.store.use();
  const text = getDesktopAgentMessages(useLocale().locale);
  const remoteControl = useRemoteControl(session);
  const failure = pending.error ?? error;

  function clearErrors() {
    attachments.clearError();
    conversation.clearError();
  }

  return (
    <>
      {failure && (
        <PaneNotice isError text={failure} action={text.clearError} onAct={clearErrors} />
      )}
      <DesktopComposer
        ref={props.composer}
        sessionId={sessionId}
        draftKey={desktopComposerDraftKey(paneId, sessionId)}
        isFocused={props.isFocused}
        onRequestFocus={() => focusPane(paneId)}
        isStreaming={running}
        onSend={(written) => {
          attachments.clearError();
          conversation.send({ text: written, attachments: pending.files });
        }}
        onStop={conversation.stop}
        workspaceRoot={isLocalCli ? answering.localCliRoot : settings.workspaceRoot}
        workspaceBusy={settings.isPicking}
        onPickWorkspace={settings.pickWorkspace}
        onClearWorkspace={settings.clearWorkspace}
        permissionMode={settings.permissionMode}
        onPermissionModeChange={settings.setPermissionMode}
        mcpBaselineIds={bootstrap?.mcpConnectionIds}
        boundHostLabel={session?.boundHost?.displayName}
        boundHostOffline={session?.boundHost?.status === "offline"}
        showRemoteControlSwitch={Boolean(session?.boundHostId)}
        remoteControlEnabled={remoteControl.enabled}
        remoteControlBusy={remoteControl.busy}
        onRemoteControlChange={remoteControl.change}
        localCliMode={isLocalCli}
        localCliProviderLabel={answering.localCliProvider}
        localCliModel={cliModel}
        pendingAttachments={pending.files}
        attachmentUploading={pending.uploading}
        onRemoveAttachment={(id) => attachments.remove([id])}
        onPickFiles={(files) => void attachments.add(files, sessionId)}
      />
    </>
  );
}

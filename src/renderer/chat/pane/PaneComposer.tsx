import { type RefObject, useEffect } from "react";
import { DesktopComposer, type DesktopComposerHandle } from "@/renderer/composer/DesktopComposer";
import { attachFiles, removeFile } from "@/renderer/composer/draftFiles";
import {
  changeDesktopComposerDraft,
  desktopComposerDraftKey,
  useDesktopComposerDraft,
} from "@/renderer/composer/drafts";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import type { PaneConversation } from "../conversation/paneConversation";
import { useHostOffline } from "../desktopHost";
import { focusPane } from "../workspace/splitLayout";
import { PaneNotice } from "./PaneNotice";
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
  settings: ReturnType<typeof usePaneSettings>;
}

/** The foot of a pane: what went wrong last, and the composer. */
export function PaneComposer(props: PaneComposerProps) {
  const { paneId, sessionId, answering, conversation, settings } = props;
  const { session, bootstrap, isLocalCli } = answering;
  const { running, error, cliModel } = conversation.state.use();
  const draftKey = desktopComposerDraftKey(paneId, sessionId);
  const files = useDesktopComposerDraft(draftKey, (draft) => draft.files);
  const isUploading = useDesktopComposerDraft(draftKey, ({ uploads }) => uploads.length > 0);
  const fileError = useDesktopComposerDraft(draftKey, (draft) => draft.fileError);
  const text = getDesktopAgentMessages(useLocale().locale);
  const remoteControl = useRemoteControl(session);
  const isHostOffline = useHostOffline(session);
  const failure = fileError ?? error;

  // A coding agent takes no files.
  useEffect(() => {
    if (!isLocalCli) return;
    changeDesktopComposerDraft(draftKey, () => ({ files: [], uploads: [], fileError: null }));
  }, [isLocalCli, draftKey]);

  function clearErrors() {
    changeDesktopComposerDraft(draftKey, () => ({ fileError: null }));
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
        draftKey={draftKey}
        isFocused={props.isFocused}
        onRequestFocus={() => focusPane(paneId)}
        isStreaming={running}
        onSend={(written) => {
          changeDesktopComposerDraft(draftKey, () => ({ files: [], fileError: null }));
          conversation.send({ text: written, attachments: files });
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
        onRemoveAttachment={(id) => removeFile(draftKey, id)}
        onPickFiles={(picked) => void attachFiles(draftKey, picked, sessionId)}
      />
    </>
  );
}

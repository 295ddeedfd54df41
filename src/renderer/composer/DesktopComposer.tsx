import { memo, type Ref, useImperativeHandle, useRef } from "react";
import type { DesktopPermissionMode } from "@/bridge/localExecutor";
import type { ChatAttachment } from "@/renderer/client/chatAttachments";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import {
  desktopComposerDrafts,
  readDesktopComposerDraft,
  writeDesktopComposerDraft,
} from "./drafts";

export interface DesktopComposerHandle {
  /** Writes into the text box, as the user would. */
  setDraft(next: string | ((draft: string) => string)): void;
  clearDraft(): void;
}

export interface DesktopComposerProps {
  ref?: Ref<DesktopComposerHandle>;
  sessionId: string | null;
  /** Of `desktopComposerDraftKey`. The draft itself lives in `drafts.ts`, under this key. */
  draftKey: string;
  /** Gets the trimmed text, which may be empty when there are attachments; the draft is cleared. */
  onSend(text: string): void;
  /** A turn runs in this chat, here or at the service. */
  isStreaming: boolean;
  onStop(): void;

  /** The pane around has the user's attention. */
  isFocused: boolean;
  onRequestFocus(): void;

  workspaceRoot: string | null;
  /** The host's folder picker is open. */
  workspaceBusy: boolean;
  onPickWorkspace(): void;
  onClearWorkspace(): void;
  permissionMode: DesktopPermissionMode;
  onPermissionModeChange(mode: DesktopPermissionMode): void;
  /** The connections that the agent has by default. */
  mcpBaselineIds?: readonly string[];

  /** The computer that the session is bound to; without one it is this computer. */
  boundHostLabel?: string | null;
  boundHostOffline?: boolean;
  showRemoteControlSwitch?: boolean;
  remoteControlEnabled?: boolean;
  remoteControlBusy?: boolean;
  onRemoteControlChange?(enabled: boolean): void;

  /** A coding agent on the user's computer answers: no models, connections or attachments. */
  localCliMode?: boolean;
  localCliProviderLabel?: string | null;
  localCliModel?: string | null;

  pendingAttachments?: readonly ChatAttachment[];
  attachmentUploading?: boolean;
  onRemoveAttachment?(id: string): void;
  /** Gets only files that may be attached, but possibly more than there is room for. */
  onPickFiles?(files: File[]): void;
}

/**
 * The input at the foot of a chat pane. It draws only when one of its settings changes, so its pane
 * hands it the same functions and lists again while an answer streams.
 */
export const DesktopComposer = memo(function DesktopComposer(props: DesktopComposerProps) {
  const { draftKey, isStreaming } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const field = useRef<HTMLTextAreaElement>(null);
  const draft = desktopComposerDrafts.use((drafts) => drafts[draftKey] ?? "");

  useImperativeHandle(
    props.ref,
    () => ({
      setDraft(next) {
        const written = typeof next === "string" ? next : next(readDesktopComposerDraft(draftKey));
        writeDesktopComposerDraft(draftKey, written);
        field.current?.focus();
      },
      clearDraft: () => writeDesktopComposerDraft(draftKey, ""),
    }),
    [draftKey],
  );

  function submit() {
    const written = readDesktopComposerDraft(draftKey).trim();
    if (isStreaming || (!written && !props.pendingAttachments?.length)) return;
    writeDesktopComposerDraft(draftKey, "");
    props.onSend(written);
  }

  return (
    <div>
      <textarea
        ref={field}
        rows={3}
        value={draft}
        placeholder={text.composerPlaceholder}
        onChange={(event) => writeDesktopComposerDraft(draftKey, event.target.value)}
      />
      <button type="button" onClick={isStreaming ? props.onStop : submit}>
        {text.send}
      </button>
    </div>
  );
});

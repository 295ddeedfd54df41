import { Paperclip } from "lucide-react";
import { type ClipboardEvent, type Ref, useEffect, useImperativeHandle, useRef } from "react";
import { CHAT_ATTACHMENT_MAX_PER_MESSAGE } from "@/renderer/client/chats/chatAttachments";
import {
  changeChat,
  type Question,
  readChat,
  sessionOf,
  useChat,
} from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { getAgentChatUiMessages } from "@/renderer/i18n/agentChatUi";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { useLocale } from "@/renderer/i18n/locale";
import { useFileDrop } from "@/renderer/kit/fileDrop";
import { IconButton } from "@/renderer/kit/IconButton";
import { picturesToPaste } from "@/renderer/kit/images/pastedPictures";
import { say } from "@/renderer/kit/spoken";
import { composesWord } from "@/renderer/kit/wordComposition";
import { RecordingButton } from "@/renderer/recording/RecordingButton";
import {
  DESKTOP_CHAT_ATTACHMENT_ACCEPT,
  filterAllowedDesktopChatAttachments,
} from "./attachmentIntake";
import { type AnsweringCodingAgent, ComposerStatusBar } from "./ComposerStatusBar";
import { ComposerToolbar } from "./ComposerToolbar";
import { DesktopComposerPendingAttachments } from "./DesktopComposerPendingAttachments";
import { DraftField } from "./DraftField";
import { attachFiles } from "./draftFiles";
import { PermissionModeSwitcher } from "./PermissionModeSwitcher";
import { useFocusAfterLink, useFocusWithPane } from "./paneFocus";
import { SendButton } from "./SendButton";

export interface DesktopComposerHandle {
  /** Puts a text into the text box and leaves the user there, to send or to change it. */
  setDraft(text: string): void;
  focus(): void;
}

interface DesktopComposerProps {
  ref?: Ref<DesktopComposerHandle>;
  chatId: string;
  codingAgent: AnsweringCodingAgent | null;
  /** The computer on which the chat works cannot be reached. */
  isHostOffline: boolean;
  /** Its text is trimmed, and may be empty when there are attachments; the draft is cleared. */
  onSend(question: Question): void;
  /** A turn runs in this chat, here or at the service. */
  isStreaming: boolean;
  onStop(): void;

  /** The pane around has the user's attention. */
  isFocused: boolean;
  onRequestFocus(): void;
}

/** The input at the foot of a chat pane. What is typed draws only its text box anew. */
export function DesktopComposer(props: DesktopComposerProps) {
  const { chatId, codingAgent, isHostOffline, isStreaming, isFocused } = props;
  const { locale } = useLocale();
  const text = getDesktopAgentMessages(locale);
  const chatText = getAgentChatUiMessages(locale);
  const field = useRef<HTMLTextAreaElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  useFocusWithPane(field, isFocused);
  const sessionId = useChat(chatId, sessionOf);
  useFocusAfterLink(field, sessionId, isFocused);

  const hasFiles = useChat(chatId, ({ files }) => files.length > 0);
  const canAttach = codingAgent === null;
  const takesFiles = canAttach && !isStreaming;
  useEffect(() => {
    if (!canAttach) changeChat(chatId, { files: [], uploads: [], fileError: null });
  }, [canAttach, chatId]);

  useImperativeHandle(
    props.ref,
    () => ({
      setDraft(written) {
        field.current?.focus();
        field.current?.select();
        // As if it were typed: an undo brings back what has stood there.
        document.execCommand("insertText", false, written);
      },
      focus: () => field.current?.focus(),
    }),
    [],
  );

  function submit() {
    const { text, files, uploads } = readChat(chatId);
    const question = { text: text.trim(), attachments: files };
    if (isStreaming || composesWord()) return;
    // Others see it above the text box.
    for (const { fileName, percent } of uploads) say(`${fileName} ${percent}%`);
    if (uploads.length > 0) return;
    if (!question.text && files.length === 0) return;
    // As when one that was not taken comes back to the next.
    if (files.length > CHAT_ATTACHMENT_MAX_PER_MESSAGE) {
      return changeChat(chatId, { fileError: chatText.attachmentTooMany });
    }
    changeChat(chatId, { text: "" });
    props.onSend(question);
    field.current?.focus();
  }

  function takeFiles(files: Iterable<File>) {
    if (!takesFiles) return;
    const given = [...files];
    const allowed = filterAllowedDesktopChatAttachments(given);
    if (allowed.length > 0) void attachFiles(chatId, allowed);
    if (allowed.length < given.length) {
      changeChat(chatId, { fileError: getDocDetailCopy(locale).editorAttachmentUnsupported });
    }
  }

  function pastePictures(event: ClipboardEvent) {
    const pictures = filterAllowedDesktopChatAttachments(picturesToPaste(event.clipboardData));
    if (!takesFiles || pictures.length === 0) return;
    event.preventDefault();
    void attachFiles(chatId, pictures);
  }

  const drop = useFileDrop(takesFiles, takeFiles);

  function requestFocus() {
    if (!isFocused) props.onRequestFocus();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard comes by its controls
    <div className="@container shrink-0" onPointerDown={requestFocus} onFocus={requestFocus}>
      <div className="mx-auto max-w-[calc(56rem+1.5rem)] px-3 pb-1" {...drop.handlers}>
        <div className="rounded-xl border border-input bg-background shadow-card transition-colors has-[textarea:focus]:border-ring has-[textarea:focus]:outline-3 has-[textarea:focus]:outline-ring/18">
          {drop.isOver && (
            <p className="m-2 mb-0 rounded-lg border border-ring border-dashed bg-accent px-3 py-2 text-accent-foreground text-xs">
              {chatText.attachmentDropHint}
            </p>
          )}
          <DesktopComposerPendingAttachments chatId={chatId} />
          <DraftField
            ref={field}
            chatId={chatId}
            isStreaming={isStreaming}
            onSubmit={submit}
            onPaste={pastePictures}
          />
          <div className="flex min-h-11 items-center justify-end gap-1 pr-1.5 pb-0.5 pl-2 @max-[330px]:flex-wrap @max-[330px]:pb-1.5">
            <div
              role="toolbar"
              aria-label={text.composerToolbarAria}
              className="flex min-w-0 flex-1 items-center gap-1 @max-[240px]:flex-wrap @max-[330px]:basis-full"
            >
              {!codingAgent && (
                <ComposerToolbar
                  chatId={chatId}
                  disabled={isStreaming}
                  onModelChosen={() => field.current?.focus()}
                />
              )}
              <PermissionModeSwitcher chatId={chatId} />
            </div>
            <RecordingButton
              sessionId={sessionId}
              endsOnly={codingAgent !== null}
              disabled={isStreaming}
            />
            {canAttach && (
              <IconButton
                label={chatText.attachmentButtonTitle}
                className={hasFiles ? "text-primary" : undefined}
                disabled={!takesFiles}
                onClick={() => picker.current?.click()}
              >
                <Paperclip aria-hidden />
              </IconButton>
            )}
            <span className="pr-2 pl-1 text-muted-foreground text-xs @max-[510px]:hidden in-[:lang(en)]:@max-[550px]:hidden">
              {text.composerSendHint}
            </span>
            <SendButton
              chatId={chatId}
              isStreaming={isStreaming}
              onSubmit={submit}
              onStop={props.onStop}
            />
          </div>
        </div>
        <input
          ref={picker}
          type="file"
          multiple
          hidden
          accept={DESKTOP_CHAT_ATTACHMENT_ACCEPT}
          disabled={!takesFiles}
          onChange={({ currentTarget }) => {
            takeFiles(currentTarget.files ?? []);
            // So that the same file can be chosen again.
            currentTarget.value = "";
          }}
        />
        <ComposerStatusBar {...{ chatId, codingAgent, isHostOffline, isStreaming }} />
      </div>
    </div>
  );
}

import type { ClipboardEvent, KeyboardEvent, RefObject } from "react";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { isComposing } from "@/renderer/kit/keys";
import { desktopComposerDrafts, writeDesktopComposerDraft } from "./drafts";

interface DraftFieldProps {
  ref: RefObject<HTMLTextAreaElement | null>;
  draftKey: string;
  isStreaming: boolean;
  /** An input method has begun or ended a word. */
  onComposeWord(composes: boolean): void;
  onSubmit(): void;
  onPaste(event: ClipboardEvent): void;
}

/** The text box. It alone draws for every key that is typed. */
export function DraftField(props: DraftFieldProps) {
  const { ref, draftKey, isStreaming, onComposeWord, onSubmit, onPaste } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const draft = desktopComposerDrafts.use((drafts) => drafts[draftKey] ?? "");

  function sendOnEnter(event: KeyboardEvent) {
    const { key, shiftKey, ctrlKey, metaKey, altKey, repeat, nativeEvent } = event;
    if (key !== "Enter" || isComposing(nativeEvent)) return;
    if (shiftKey || ctrlKey || metaKey || altKey) return;
    event.preventDefault();
    if (!repeat) onSubmit();
  }

  return (
    <textarea
      ref={ref}
      rows={3}
      value={draft}
      placeholder={text.composerPlaceholder}
      aria-busy={isStreaming}
      className="field-sizing-content block max-h-[min(40vh,20rem)] min-h-20.5 w-full resize-none bg-transparent px-3.5 pt-2.5 text-sm/[1.6] outline-none placeholder:text-muted-foreground"
      onChange={(event) => writeDesktopComposerDraft(draftKey, event.target.value)}
      onCompositionStart={() => onComposeWord(true)}
      onCompositionEnd={() => onComposeWord(false)}
      onKeyDown={sendOnEnter}
      onPaste={onPaste}
    />
  );
}

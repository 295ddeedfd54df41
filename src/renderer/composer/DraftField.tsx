import { type ClipboardEvent, type KeyboardEvent, type RefObject, useLayoutEffect } from "react";
import { changeChat, useChat } from "@/renderer/client/chats/chatRecords";
import { getDesktopAgentMessages } from "@/renderer/i18n/agentChat";
import { useLocale } from "@/renderer/i18n/locale";
import { isComposing } from "@/renderer/kit/keys";
import { useWordComposition } from "@/renderer/kit/wordComposition";

interface DraftFieldProps {
  ref: RefObject<HTMLTextAreaElement | null>;
  chatId: string;
  isStreaming: boolean;
  onSubmit(): void;
  onPaste(event: ClipboardEvent): void;
}

/** The caret stays in front of the words that it stands before, as long as they are there. */
function showText(field: HTMLTextAreaElement, text: string) {
  const behind = field.value.slice(field.selectionEnd);
  field.value = text;
  const caret = text.length - (text.endsWith(behind) ? behind.length : 0);
  field.setSelectionRange(caret, caret);
}

/** The text box. It alone draws for every key that is typed. */
export function DraftField(props: DraftFieldProps) {
  const { ref, chatId, isStreaming, onSubmit, onPaste } = props;
  const text = getDesktopAgentMessages(useLocale().locale);
  const draft = useChat(chatId, ({ text }) => text);
  useLayoutEffect(() => {
    if (ref.current && ref.current.value !== draft) showText(ref.current, draft);
  }, [ref, draft]);
  useWordComposition(ref);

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
      name="draft"
      rows={3}
      placeholder={text.composerPlaceholder}
      aria-busy={isStreaming}
      className="field-sizing-content block max-h-[min(40vh,20rem)] min-h-20.5 w-full resize-none bg-transparent px-3.5 pt-2.5 text-sm/[1.6] outline-none placeholder:max-h-[3lh] placeholder:overflow-hidden placeholder:text-muted-foreground"
      onChange={(event) => changeChat(chatId, { text: event.target.value })}
      onKeyDown={sendOnEnter}
      onPaste={onPaste}
    />
  );
}

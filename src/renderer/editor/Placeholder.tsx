import type { Editor } from "@tiptap/core";
import { useEditorState } from "./useRichEditor";

/** What to write, over the first line of an empty text. */
export function Placeholder({ editor, text }: { editor: Editor; text: string }) {
  const isEmpty = useEditorState(editor, ({ isEmpty }) => isEmpty);
  if (!isEmpty) return null;
  return (
    <p className="pointer-events-none absolute text-muted-foreground text-sm/(--line-prose)">
      {text}
    </p>
  );
}

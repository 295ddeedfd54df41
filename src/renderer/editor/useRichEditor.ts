import { Editor, type Extensions } from "@tiptap/core";
import { useEffect, useRef, useState, useSyncExternalStore } from "react";
import { useWordComposition } from "@/renderer/kit/wordComposition";
import "@/renderer/markdown/code/codeColours.css";
import "@/renderer/markdown/richCopy.css";
import "./richEditor.css";
import { linkAt, showLinkedHeading } from "./headingLinks";
import { openDocument } from "./openDocument";
import { asEditorText, createEditorText } from "./text/editorText";

interface RichEditorOptions {
  /** The text to edit. The editor takes over another one than it has reported itself. */
  value: string;
  onChange(markdown: string): void;
  editable: boolean;
  /** The name of the field. */
  label?: string;
  createExtensions(): Extensions;
  /** Answers whether it has taken what is pasted; else the editor does. */
  onPaste?(editor: Editor, clipboard: DataTransfer): boolean;
  /** Answers whether it has opened what a link in a text to read leads to. */
  openLink?(address: string): boolean;
}

/** How far from the edges of the screen the cursor stays. At the top, the toolbar covers the text. */
const edgesAround = (frame: HTMLElement | null) => ({
  left: 5,
  right: 5,
  bottom: 5,
  get top() {
    const toolbar = frame
      ?.closest(".document-rich-editor")
      ?.querySelector<HTMLElement>("[role=toolbar]");
    if (!toolbar) return 5;
    return 5 + Number.parseFloat(getComputedStyle(toolbar).top) + toolbar.offsetHeight;
  },
});

/** An editor for markdown, in the element that takes `frame`; null until it is there. */
export function useRichEditor(options: RichEditorOptions) {
  const { value, editable } = options;
  const frame = useRef<HTMLDivElement>(null);
  const latest = useRef(options);
  const [{ editor, show }, setOpened] = useState<{ editor: Editor | null; show?(): void }>({
    editor: null,
  });

  useEffect(() => {
    latest.current = options;
  });

  useEffect(() => {
    const { createExtensions, editable } = latest.current;
    const edges = edgesAround(frame.current);
    const editor = new Editor({
      element: frame.current,
      extensions: createExtensions(),
      editable,
      editorProps: {
        scrollThreshold: edges,
        scrollMargin: edges,
        attributes: (): Record<string, string> => {
          const { editable, label = "" } = latest.current;
          const looks = { class: "rich-copy" };
          return editable ? { ...looks, "aria-label": label } : { ...looks, role: "document" };
        },
        handlePaste: (_view, { clipboardData }) =>
          clipboardData !== null && Boolean(latest.current.onPaste?.(editor, clipboardData)),
        handleDOMEvents: {
          click(view, event) {
            const { editable, openLink } = latest.current;
            const address = linkAt(event);
            const isShown =
              showLinkedHeading(view, event) ||
              Boolean(!editable && address && openLink?.(address));
            if (isShown) event.preventDefault();
            return isShown;
          },
        },
        // Files go to the frame around the text, if to anybody.
        handleDrop: (_view, { dataTransfer }) => Boolean(dataTransfer?.types.includes("Files")),
      },
    });
    const text = createEditorText(editor.schema);
    let shown: string | undefined;

    function show() {
      const { value } = latest.current;
      if (value === shown) return;
      const next = asEditorText(value);
      if (next === shown) return;
      shown = next;
      openDocument(editor, text.read(next));
    }
    show();
    editor.on("update", () => {
      const written = text.write(editor.state.doc);
      if (written === shown) return;
      shown = written;
      latest.current.onChange(written);
    });
    setOpened({ editor, show });
    return () => editor.destroy();
  }, []);

  useWordComposition(frame);
  useEffect(() => editor?.setEditable(editable, false), [editor, editable]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another text is to be shown
  useEffect(() => show?.(), [show, value]);

  return { editor, frame };
}

/** What a component shows of the editor: a plain value, which is read again whenever it may change. */
export function useEditorState<Value extends string | boolean | undefined>(
  editor: Editor,
  read: (editor: Editor) => Value,
) {
  return useSyncExternalStore(
    (listener) => {
      editor.on("transaction", listener);
      return () => editor.off("transaction", listener);
    },
    () => read(editor),
  );
}

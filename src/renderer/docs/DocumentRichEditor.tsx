import { useEffect } from "react";
import { useNavigate } from "react-router";
import { resolveDesktopInAppPath } from "@/renderer/client/links/inAppPaths";
import { EditorToolbar } from "@/renderer/editor/EditorToolbar";
import { createDocumentEditorExtensions } from "@/renderer/editor/extensions";
import { Placeholder } from "@/renderer/editor/Placeholder";
import { useRichEditor } from "@/renderer/editor/useRichEditor";
import { cn } from "@/renderer/kit/classes";

interface DocumentRichEditorProps {
  value: string;
  onChange(markdown: string): void;
  editable?: boolean;
  placeholder?: string;
  className?: string;
}

/** The text of a document, to be read or edited. */
export function DocumentRichEditor({
  value,
  onChange,
  editable = true,
  placeholder,
  className,
}: DocumentRichEditorProps) {
  const navigate = useNavigate();
  const { editor, frame } = useRichEditor({
    value,
    onChange,
    editable,
    label: placeholder,
    createExtensions: createDocumentEditorExtensions,
    openLink(address) {
      const path = resolveDesktopInAppPath(address);
      if (path) void navigate(path);
      return path !== null;
    },
  });

  // The button that has opened it for editing is gone.
  useEffect(() => {
    if (editable) editor?.commands.focus(null, { scrollIntoView: false });
  }, [editor, editable]);

  return (
    <div
      className={cn(
        "document-rich-editor",
        !editable && "document-rich-editor--readonly",
        className,
      )}
    >
      {editor && editable && <EditorToolbar editor={editor} />}
      <div className="relative">
        {editor && editable && placeholder && <Placeholder editor={editor} text={placeholder} />}
        <div
          ref={frame}
          className="document-rich-editor__content"
          data-leads-in-app={editable ? undefined : ""}
        />
      </div>
    </div>
  );
}

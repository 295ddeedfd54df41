import { useEffect } from "react";
import { useNavigate } from "react-router";
import { resolveDesktopInAppPath } from "@/renderer/client/links/inAppPaths";
import { EditorToolbar } from "@/renderer/editor/EditorToolbar";
import { createDocumentEditorExtensions } from "@/renderer/editor/extensions";
import { Placeholder } from "@/renderer/editor/Placeholder";
import { useRichEditor } from "@/renderer/editor/useRichEditor";
import { cn } from "@/renderer/kit/classes";

const titles = {
  bold: "加粗",
  italic: "斜体",
  heading2: "二级标题",
  heading3: "三级标题",
  bulletList: "无序列表",
  orderedList: "有序列表",
  blockquote: "引用",
  codeBlock: "代码块",
  link: "链接",
  table: "插入表格",
  undo: "撤销",
  redo: "重做",
};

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
      {editor && editable && <EditorToolbar editor={editor} titles={titles} />}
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

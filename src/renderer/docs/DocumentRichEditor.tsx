import { useEffect, useMemo, useRef } from "react";
import { useNavigate } from "react-router";
import { resolveDesktopInAppPath } from "@/renderer/client/links/inAppPaths";
import { EditorToolbar } from "@/renderer/editor/EditorToolbar";
import { createDocumentEditorExtensions } from "@/renderer/editor/extensions";
import { Placeholder } from "@/renderer/editor/Placeholder";
import {
  createDocumentRevisionEditorHighlightExtension,
  revisionHighlightKey,
} from "@/renderer/editor/revisions/highlight";
import { placeHunks } from "@/renderer/editor/revisions/placeHunks";
import { useRichEditor } from "@/renderer/editor/useRichEditor";
import { cn } from "@/renderer/kit/classes";
import type { RevisionReview } from "./revisionReview";

interface DocumentRichEditorProps {
  value: string;
  onChange(markdown: string): void;
  editable?: boolean;
  placeholder?: string;
  className?: string;
  /** Is marked in a text to read. */
  review?: RevisionReview;
}

/** The text of a document, to be read or edited. */
export function DocumentRichEditor({
  value,
  onChange,
  editable = true,
  placeholder,
  className,
  review,
}: DocumentRichEditorProps) {
  const navigate = useNavigate();
  const { editor, frame } = useRichEditor({
    value,
    onChange,
    editable,
    label: placeholder,
    createExtensions: () => [
      ...createDocumentEditorExtensions(),
      createDocumentRevisionEditorHighlightExtension((id) => review?.select(id)),
    ],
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

  const hunks = review?.hunks;
  const selectedHunkId = review?.selected?.id ?? null;
  const placed = useMemo(
    () => (editor && hunks?.length ? placeHunks(editor.schema, value, hunks) : null),
    [editor, value, hunks],
  );
  const shownHunkId = useRef<string>(null);
  useEffect(() => {
    const highlight = placed && { hunks: placed, selectedHunkId };
    editor?.view.dispatch(editor.state.tr.setMeta(revisionHighlightKey, highlight));
    // Another text or an edit leaves the reader in their place.
    if (!placed || shownHunkId.current === selectedHunkId) return;
    shownHunkId.current = selectedHunkId;
    const selected = frame.current?.querySelector(".document-revision-hunk--selected");
    selected?.scrollIntoView({ block: "nearest" });
  }, [editor, frame, placed, selectedHunkId]);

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

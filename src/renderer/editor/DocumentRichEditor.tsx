import type { Editor } from "@tiptap/core";
import { Image, Video } from "lucide-react";
import { type ChangeEvent, useEffect, useMemo, useRef } from "react";
import type { TextOwner } from "@/renderer/client/textFiles";
import { getDocDetailCopy } from "@/renderer/i18n/document";
import { useLocale } from "@/renderer/i18n/locale";
import { cn } from "@/renderer/kit/classes";
import { useFileDrop } from "@/renderer/kit/fileDrop";
import { picturesToPaste } from "@/renderer/kit/images/pastedPictures";
import { alert, ask } from "@/renderer/kit/questions";
import { parseBilibiliBv } from "@/renderer/markdown/videos/bilibili";
import { type BodyFiles, uploadDroppedFile, uploadPictureFile, useBodyFiles } from "./bodyFiles";
import { EditorToolbar, ToolbarButton } from "./EditorToolbar";
import { getEditorMessages } from "./editorMessages";
import { createDocumentEditorExtensions } from "./extensions";
import { leaveTable } from "./nodes/table";
import { Placeholder } from "./Placeholder";
import { useDocumentRevisionOptional } from "./revisions/documentRevision";
import {
  createDocumentRevisionEditorHighlightExtension,
  highlightOf,
  revisionHighlightKey,
} from "./revisions/highlight";
import { useRichEditor } from "./useRichEditor";

type Texts = ReturnType<typeof getEditorMessages>;

async function askForVideo(editor: Editor, text: Texts) {
  const input = await ask(text.videoQuestion);
  if (input === null || editor.isDestroyed) return;
  const bvid = parseBilibiliBv(input);
  if (!bvid) return alert(text.noVideo);
  leaveTable(editor);
  editor.chain().focus().insertBilibiliEmbed({ bvid }).run();
}

async function askForImage(editor: Editor, text: Texts) {
  const src = (await ask(text.imageQuestion))?.trim();
  if (src && !editor.isDestroyed) editor.chain().focus().setImage({ src }).run();
}

interface DocumentRichEditorProps {
  value: string;
  onChange(markdown: string): void;
  /** Told when files are on their way into the text, and when they are there. */
  onUploadingChange?(isUploading: boolean): void;
  editable?: boolean;
  className?: string;
  placeholder?: string;
  /** The document or the event that keeps the files of the text; without one it takes no files. */
  documentId?: string;
  eventId?: string;
}

function ownerOf({ documentId, eventId }: DocumentRichEditorProps): TextOwner | null {
  if (documentId) return { documentId };
  return eventId ? { eventId } : null;
}

function ImageButton({ editor, files }: { editor: Editor; files: BodyFiles }) {
  const text = getEditorMessages(useLocale().locale);
  const picker = useRef<HTMLInputElement>(null);
  if (!files.owner) {
    const askFor = () => askForImage(editor, text);
    return <ToolbarButton title={text.image} icon={Image} onClick={askFor} />;
  }

  function insertPicked({ currentTarget }: ChangeEvent<HTMLInputElement>) {
    const picked = [...(currentTarget.files ?? [])];
    // The same file can be picked again.
    currentTarget.value = "";
    editor.commands.focus();
    void files.insert(editor, picked, editor.state.selection, uploadPictureFile);
  }

  return (
    <>
      <ToolbarButton
        title={text.uploadImage}
        icon={Image}
        busy={files.uploading}
        onClick={() => picker.current?.click()}
      />
      <input
        ref={picker}
        type="file"
        accept="image/png,image/jpeg,image/webp,image/gif"
        hidden
        onChange={insertPicked}
      />
    </>
  );
}

/** The body of an event, with pictures, files and videos. */
export function DocumentRichEditor(props: DocumentRichEditorProps) {
  const { value, onChange, onUploadingChange, editable = true } = props;
  const { className, placeholder, documentId } = props;
  const { locale } = useLocale();
  const text = getEditorMessages(locale);
  const files = useBodyFiles(ownerOf(props), locale);
  useEffect(() => {
    if (!files.uploading) return;
    onUploadingChange?.(true);
    return () => onUploadingChange?.(false);
  }, [files.uploading, onUploadingChange]);
  const revision = useDocumentRevisionOptional();
  const select = useRef(revision?.setSelectedHunkId);
  useEffect(() => {
    select.current = revision?.setSelectedHunkId;
  });

  const { editor, frame } = useRichEditor({
    value,
    onChange,
    editable,
    label: placeholder,
    createExtensions: () => [
      ...createDocumentEditorExtensions({ enableBilibili: true }),
      createDocumentRevisionEditorHighlightExtension((hunkId) => select.current?.(hunkId)),
    ],
    onPaste(editor, clipboard) {
      const [picture] = editable && files.owner ? picturesToPaste(clipboard) : [];
      if (!picture) return false;
      void files.insert(editor, [picture], editor.state.selection, uploadPictureFile);
      return true;
    },
  });

  const highlight = useMemo(() => highlightOf(revision, documentId), [revision, documentId]);
  useEffect(() => {
    editor?.view.dispatch(editor.state.tr.setMeta(revisionHighlightKey, highlight));
  }, [editor, highlight]);

  const takesFiles = editable && files.owner !== null && !files.uploading;
  const drop = useFileDrop(takesFiles, (dropped, { clientX, clientY }) => {
    if (!editor) return;
    const place = editor.view.posAtCoords({ left: clientX, top: clientY })?.pos;
    const from = place ?? editor.state.selection.from;
    void files.insert(editor, [...dropped], { from, to: from }, uploadDroppedFile);
  });

  return (
    <div className={cn("document-rich-editor", className)} {...drop.handlers}>
      {drop.isOver && (
        <p className="pointer-events-none absolute inset-0 z-2 grid place-content-center rounded-lg border border-ring bg-background/85">
          {getDocDetailCopy(locale).editorDropHint}
        </p>
      )}
      {editor && editable && (
        <EditorToolbar editor={editor}>
          <ToolbarButton
            title={text.video}
            icon={Video}
            onClick={() => askForVideo(editor, text)}
          />
          <ImageButton editor={editor} files={files} />
        </EditorToolbar>
      )}
      {!editor && <div className="min-h-80 animate-breathe rounded-lg border bg-muted" />}
      <div className="relative">
        {editor && placeholder && <Placeholder editor={editor} text={placeholder} />}
        <div ref={frame} className="[&_.tiptap]:min-h-70" />
      </div>
    </div>
  );
}

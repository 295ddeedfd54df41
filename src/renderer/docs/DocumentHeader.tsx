import { ArrowLeft, Check, Pencil, Trash2, X } from "lucide-react";
import { Link, useLocation } from "react-router";
import type { RuntimeDocument } from "@/renderer/client/documents/documents";
import { placeEditorToolbar } from "@/renderer/editor/toolbarPlace";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { Badge } from "@/renderer/kit/Badge";
import { Button, buttonVariants } from "@/renderer/kit/Button";

interface DocumentHeaderProps {
  record: RuntimeDocument;
  isEditing: boolean;
  canSave: boolean;
  isSaving: boolean;
  isDeleting: boolean;
  onEdit(): void;
  onSave(): void;
  onCancel(): void;
  onDelete(): void;
}

/** The title and what can be done. It stays in reach while the text scrolls. */
export function DocumentHeader(props: DocumentHeaderProps) {
  const { record, isEditing, canSave, isSaving, isDeleting } = props;
  const text = getDesktopPagesMessages(useLocale().locale);
  // Whoever has just made the document goes on with its text.
  const isNew = useLocation().state?.isNew === true;

  return (
    <header ref={placeEditorToolbar} className="@container sticky top-0 z-2 bg-background">
      <div className="flex min-h-12 @max-xl:flex-wrap @max-xl:py-2 items-center gap-x-2 gap-y-2.5">
        <h1
          title={record.title}
          className="wrap-anywhere line-clamp-2 min-w-0 @max-xl:basis-full text-page tracking-[-0.01em]"
        >
          {record.title}
        </h1>
        {!record.isPublished && <Badge>{text.docDetailDraftBadge}</Badge>}
        <span className="@max-xl:hidden flex-1" />
        {isEditing ? (
          <>
            <Button size="sm" busy={isSaving} disabled={!canSave} onClick={props.onSave}>
              <Check />
              {text.docDetailSaveButton}
            </Button>
            <Button size="sm" variant="outline" disabled={isSaving} onClick={props.onCancel}>
              <X />
              {text.docDetailCancelEdit}
            </Button>
          </>
        ) : (
          <Button autoFocus={isNew} size="sm" variant="outline" onClick={props.onEdit}>
            <Pencil />
            {text.docDetailEditBody}
          </Button>
        )}
        <Button size="sm" variant="destructive" busy={isDeleting} onClick={props.onDelete}>
          <Trash2 />
          {text.docDetailDeleteButton}
        </Button>
        <Link to="/docs" className={buttonVariants({ variant: "ghost", size: "sm" })}>
          <ArrowLeft />
          {text.docDetailBackToLibrary}
        </Link>
      </div>
    </header>
  );
}

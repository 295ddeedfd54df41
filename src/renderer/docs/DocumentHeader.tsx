import { ArrowLeft, Check, Pencil, Trash2, X } from "lucide-react";
import { Link, useLocation } from "react-router";
import type { RuntimeDocument } from "@/renderer/client/documents";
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
    <header className="@container sticky top-0 z-2 bg-background">
      <div className="flex min-h-12 @max-2xs:flex-wrap items-center gap-x-2">
        <h1
          title={record.title}
          className="min-w-0 @max-2xs:basis-full truncate text-page tracking-[-0.01em]"
        >
          {record.title}
        </h1>
        {record.isPublished === false && <Badge>{text.docDetailDraftBadge}</Badge>}
        <span className="flex-1" />
        {isEditing ? (
          <>
            <Button size="sm" busy={isSaving} disabled={!canSave} onClick={props.onSave}>
              <Check />
              {text.docDetailSaveButton}
            </Button>
            <Button size="sm" variant="outline" disabled={isSaving} onClick={props.onCancel}>
              <X />
              <span className="@max-xl:sr-only">{text.docDetailCancelEdit}</span>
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
          <span className="@max-xl:sr-only">{text.docDetailDeleteButton}</span>
        </Button>
        <Link to="/docs" className={buttonVariants({ variant: "ghost", size: "sm" })}>
          <ArrowLeft />
          <span className="@max-xl:sr-only">{text.docDetailBackToLibrary}</span>
        </Link>
      </div>
    </header>
  );
}

import { ChevronDown, FilePenLine } from "lucide-react";
import { ActionError } from "@/renderer/client/ActionError";
import { getDocumentReviewCopy, getDocumentRevisionCardCopy } from "@/renderer/i18n/document";
import { useLocale } from "@/renderer/i18n/locale";
import { Button } from "@/renderer/kit/Button";
import { IconButton } from "@/renderer/kit/IconButton";
import { useJustShown } from "@/renderer/kit/settled";
import { useSpoken } from "@/renderer/kit/spoken";
import type { RevisionReview } from "./revisionReview";

/** The selected passage of a revision, and the user's answer. */
export function RevisionReviewBar({ review }: { review: RevisionReview }) {
  const { locale } = useLocale();
  const text = getDocumentReviewCopy(locale);
  const { cardTitle } = getDocumentRevisionCardCopy(locale);
  const { hunks, lostCount, selected, select, accept, ignore, busy, error } = review;
  const justShown = useJustShown(selected?.id);
  const disabled = busy || justShown;
  const passage = useSpoken<HTMLDivElement>();
  if (!selected && lostCount === 0) return null;
  const number = selected ? hunks.indexOf(selected) + 1 : 0;
  const next = hunks[number % hunks.length];
  return (
    <section
      aria-label={cardTitle}
      className="flex flex-wrap items-center gap-x-3 gap-y-2 rounded-lg border bg-surface px-3 py-2.5"
    >
      <FilePenLine aria-hidden className="self-start text-bead-warning" />
      <div ref={passage} role="status" aria-live="off" className="wrap-anywhere min-w-60 flex-1">
        <b>
          {cardTitle} {selected && `${number}/${hunks.length}`}
        </b>
        {selected?.before && (
          <del className="line-clamp-2 text-muted-foreground">{selected.before}</del>
        )}
        {selected?.after && (
          <ins className="line-clamp-2 text-success no-underline">{selected.after}</ins>
        )}
        <p className="text-muted-foreground">{selected?.reason}</p>
        {lostCount > 0 && <p className="text-muted-foreground">{text.lost(lostCount)}</p>}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        {next && next !== selected && (
          <IconButton label={text.next} onClick={() => select(next.id)}>
            <ChevronDown />
          </IconButton>
        )}
        <Button variant="outline" size="sm" disabled={disabled} onClick={ignore}>
          {text.ignore}
        </Button>
        {hunks.length > 1 && (
          <Button
            variant="outline"
            size="sm"
            disabled={disabled}
            onClick={() => accept(hunks.map(({ id }) => id))}
          >
            {text.acceptAll}
          </Button>
        )}
        {selected && (
          <Button size="sm" busy={busy} disabled={justShown} onClick={() => accept([selected.id])}>
            {text.accept}
          </Button>
        )}
      </div>
      <ActionError error={error} className="w-full" />
    </section>
  );
}

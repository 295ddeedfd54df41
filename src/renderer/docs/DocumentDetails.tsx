import { ChevronRight } from "lucide-react";
import type { ReactNode } from "react";
import { Link } from "react-router";
import type { RuntimeDocument } from "@/renderer/client/documents/documents";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { alpha } from "@/renderer/kit/alpha";
import { formatDocumentTime } from "./documentTimes";

function Detail({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex min-w-0 max-w-full flex-col gap-1">
      <dt className="text-muted-foreground text-xs">{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}

function ProjectChip({ name, accentColor }: NonNullable<RuntimeDocument["project"]>) {
  const colours = accentColor
    ? {
        color: accentColor,
        borderColor: alpha(accentColor, 0.25),
        backgroundColor: alpha(accentColor, 0.06),
      }
    : undefined;
  return (
    <span className="inline-flex max-w-full rounded-md border px-2 py-0.5 text-xs" style={colours}>
      <span className="truncate text-data">{name}</span>
    </span>
  );
}

interface DocumentDetailsProps {
  record: RuntimeDocument;
  updatedAt: string;
}

/** Where a document belongs, and its times. */
export function DocumentDetails({ record, updatedAt }: DocumentDetailsProps) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const when = formatDocumentTime(updatedAt, locale);
  return (
    <aside
      aria-label={formatDesktopPagesMessage(text.docDetailUpdatedAt, { when })}
      className="min-w-0 lg:max-w-60"
    >
      <dl className="flex flex-wrap gap-x-10 gap-y-4 lg:flex-col">
        {record.project && (
          <Detail label={text.docDetailLinkedProject}>
            <ProjectChip {...record.project} />
          </Detail>
        )}
        <Detail label={text.docDetailLocation}>
          <nav aria-label={text.docDetailLocation} className="flex flex-wrap items-center gap-1">
            <Link to="/docs" className="text-link hover:underline">
              {text.docDetailOrgRoot}
            </Link>
            {record.locationBreadcrumbs.map(({ id, name }) => (
              <span key={id} className="flex min-w-0 items-center gap-1">
                <ChevronRight aria-hidden className="size-3 text-muted-foreground" />
                <span className="truncate">{name}</span>
              </span>
            ))}
          </nav>
        </Detail>
        <Detail label={text.docDetailLastUpdated}>{when}</Detail>
        <Detail label={text.docDetailPublishedAt}>
          {record.publishedAt ? formatDocumentTime(record.publishedAt, locale) : text.docDetailDash}
        </Detail>
      </dl>
    </aside>
  );
}

import { Suspense, useState } from "react";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { openOfflineDrafts } from "./documentDrafts";
import { DocumentRichEditor } from "./OpenDocument";

/** What the user has written in a document that cannot be had, to be read and copied. */
export function LeftDraft({ slug }: { slug: string }) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const [draft] = useState(() =>
    openOfflineDrafts()
      .all()
      .find((draft) => draft.slug === slug),
  );
  if (!draft) return null;
  return (
    <section aria-label={draft.title} className="flex flex-col gap-4">
      <p className="text-muted-foreground">{text.docDetailLeftDraft}</p>
      <Suspense>
        <DocumentRichEditor value={draft.body} editable={false} onChange={() => {}} />
      </Suspense>
    </section>
  );
}

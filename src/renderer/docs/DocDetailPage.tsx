import { useParams } from "react-router";
import { fetchRuntimeDocumentBySlug } from "@/renderer/client/documents/documents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { BackLink } from "@/renderer/client/links/BackLink";
import { useScreenLoad } from "@/renderer/client/screenLoad";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { WorkspaceEmpty, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { LeftDraft } from "./LeftDraft";
import { OpenDocument } from "./OpenDocument";

/** One document: read, edited, deleted. */
export function DocDetailPage() {
  const { slug = "" } = useParams();
  const text = getDesktopPagesMessages(useLocale().locale);
  const loaded = useScreenLoad(slug, async () => {
    const reply = await fetchRuntimeDocumentBySlug(slug);
    return reply.document;
  });

  if (loaded.isGone) {
    return (
      <WorkspacePage variant="full">
        <BackLink to="/docs">{text.docDetailBackToLibrary}</BackLink>
        <WorkspaceEmpty
          isScreen
          title={text.docDetailNotFoundTitle}
          description={text.docDetailNotFoundDesc}
        />
        <LeftDraft key={slug} slug={slug} />
      </WorkspacePage>
    );
  }
  return (
    <WorkspacePage variant="detail">
      <LoadedContent of={loaded} placeholder={text.docDetailLoading}>
        {loaded.value && <OpenDocument key={loaded.value.id} record={loaded.value} />}
      </LoadedContent>
      {loaded.error !== undefined && <LeftDraft key={slug} slug={slug} />}
    </WorkspacePage>
  );
}

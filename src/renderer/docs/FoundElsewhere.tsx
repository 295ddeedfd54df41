import {
  type DocsBrowsePage,
  fetchRuntimeDocumentBySlug,
  MOST_DOCUMENTS_FOUND,
  searchDocuments,
} from "@/renderer/client/documents/documents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded } from "@/renderer/client/loading";
import { useLocale } from "@/renderer/i18n/locale";
import { messageTable } from "@/renderer/i18n/messageTable";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useRestingText } from "@/renderer/kit/resting";
import { WorkspaceEmpty } from "@/renderer/kit/WorkspacePage";
import {
  DocumentRow,
  documentsOf,
  Hint,
  isEmptyPage,
  LibrarySection,
  matchesQuery,
} from "./LibraryBrowse";

const getSearchMessages = messageTable(
  {
    elsewhere: "其他位置",
    searching: "正在搜索其他位置…",
    failed: "未能搜索其他位置",
    more: "可能还有更多文档，输入更完整的标题即可找到。",
  },
  {
    elsewhere: "Elsewhere",
    searching: "Searching elsewhere…",
    failed: "Could not search elsewhere",
    more: "There may be more documents. Type more of the title to find them.",
  },
);

/** What the service finds in the whole library, once typing rests. */
export function useLibrarySearch(words: string) {
  const asked = useRestingText(words);
  const answer = useLoaded(
    asked ? "answer" : null,
    async () => ({ words: asked, hits: await searchDocuments(asked) }),
    asked,
  );
  return {
    ...answer,
    loading: answer.loading || asked !== words,
    outdated: answer.value?.words !== words,
  };
}

/** A document that the search has found; where it lies is only known once it has been asked for. */
function FoundDocument({ slug, title }: { slug: string; title: string }) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const { value } = useLoaded(slug, async () => (await fetchRuntimeDocumentBySlug(slug)).document);
  const folders = value?.locationBreadcrumbs.map(({ name }) => name).join(" / ");
  return (
    <DocumentRow {...{ slug, title }} updatedAt={value?.updatedAt}>
      {/* The line is there from the beginning, so that nothing moves. */}
      {value ? folders || text.docsOrgRoot : "\u00a0"}
    </DocumentRow>
  );
}

interface FoundElsewhereProps {
  search: ReturnType<typeof useLibrarySearch>;
  /** In lower case. */
  query: string;
  /** What the open page has of it. */
  page: DocsBrowsePage;
}

/** Follows what a search finds on the open page with what lies elsewhere. */
export function FoundElsewhere({ search, query, page }: FoundElsewhereProps) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const own = getSearchMessages(locale);
  const { hits = [] } = search.value ?? {};
  const shown = new Set(documentsOf(page).map(({ slug }) => slug));
  const others = hits.filter(
    ({ slug, title }) => !shown.has(slug) && (!search.outdated || matchesQuery(title, query)),
  );
  const more = hits.length >= MOST_DOCUMENTS_FOUND && <Hint>{own.more}</Hint>;
  const nothing = isEmptyPage(page) && (
    <WorkspaceEmpty title={text.docsSearchEmptyTitle} description={text.docsSearchEmptyDesc} />
  );
  return (
    <LoadedContent
      of={search}
      placeholder={own.searching}
      failure={own.failed}
      empty={others.length === 0 && <>{more || nothing}</>}
    >
      <LibrarySection title={own.elsewhere} count={others.length} isSearched>
        <ul className="-mx-3">
          {others.map(({ id, slug, title }) => (
            <FoundDocument key={id} {...{ slug, title }} />
          ))}
        </ul>
        {more}
      </LibrarySection>
    </LoadedContent>
  );
}

import { ChevronRight, Plus, RefreshCw } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { Navigate, useLocation } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import {
  createRuntimeDocument,
  type DocsBrowsePage,
  fetchRuntimeDocsBrowsePage,
} from "@/renderer/client/documents/documents";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { buildDocumentPath } from "@/renderer/client/links/inAppPaths";
import { useLoaded } from "@/renderer/client/loading";
import { makeOnce } from "@/renderer/client/orders";
import { inMemberScope } from "@/renderer/client/session/memberScope";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { SearchInput } from "@/renderer/kit/Input";
import { WorkspaceHeader, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { FoundElsewhere, useLibrarySearch } from "./FoundElsewhere";
import { FolderBrowse, findOnPage, RootBrowse } from "./LibraryBrowse";

/** The documents that nobody but the user sees, wherever they stand. */
async function listDrafts() {
  const page = await fetchRuntimeDocsBrowsePage();
  return page.mode === "root" ? page.draftDocs : [];
}

/** Creates a document in the folder that is shown; gives its slug once it is there. */
function useNewDocument(page: DocsBrowsePage | undefined, onFailure: () => void) {
  const { locale } = useLocale();
  const creation = useAction();
  const [slug, setSlug] = useState<string>();
  async function create() {
    const isCreated = await creation.run(async () => {
      const title = getDesktopPagesMessages(locale).docsNewDocumentDefaultTitle;
      const folderId = page?.mode === "folder" ? page.breadcrumbs.at(-1)?.id : undefined;
      const { slug } = await makeOnce({
        what: `document in ${folderId}`,
        make: async () => (await createRuntimeDocument({ title, summary: "", folderId })).document,
        list: listDrafts,
        known: page?.mode === "root" ? page.draftDocs : undefined,
        isIt: (draft) => draft.title === title,
      });
      setSlug(slug);
    });
    if (!isCreated) onFailure();
  }
  return { ...creation, slug, create };
}

interface FolderTrailProps {
  folders: { id: string; name: string }[];
  onOpen(folderId?: string): void;
}

function FolderTrail({ folders, onOpen }: FolderTrailProps) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const step = "truncate rounded-sm hover:text-foreground hover:underline";
  return (
    <nav
      aria-label={text.docsBreadcrumbAria}
      className="flex flex-wrap items-center gap-1 text-muted-foreground"
    >
      <button type="button" className={step} onClick={() => onOpen()}>
        {text.docsOrgRoot}
      </button>
      {folders.map(({ id, name }, index) => (
        <span key={id} className="flex min-w-0 items-center gap-1">
          <ChevronRight aria-hidden className="size-3" />
          {index < folders.length - 1 ? (
            <button type="button" className={step} onClick={() => onOpen(id)}>
              {name}
            </button>
          ) : (
            <b aria-current="page" className="truncate text-foreground">
              {name}
            </b>
          )}
        </span>
      ))}
    </nav>
  );
}

interface View {
  folderId?: string;
  search: string;
}

/** What each entry of the history has shown when it was left. */
const leftViews = inMemberScope(() => new Map<string, View>());

/**
 * Every way that leads here begins at the front page, also one that is taken in a folder; the way
 * back leads to the folder and the search that were left.
 */
export function DocsPage() {
  const { key } = useLocation();
  return <DocsLibraryPanel key={key} views={leftViews()} entry={key} />;
}

/** The library of the organisation: its front page, or one folder. */
function DocsLibraryPanel({ views, entry }: { views: Map<string, View>; entry: string }) {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const [{ folderId, search }, setView] = useState<View>(views.get(entry) ?? { search: "" });
  const setFolderId = (folderId?: string) => setView({ folderId, search });
  useEffect(() => {
    views.set(entry, { folderId, search });
  }, [views, entry, folderId, search]);
  const library = useLoaded(
    "library",
    () => fetchRuntimeDocsBrowsePage(folderId),
    folderId,
    `${entry}/${folderId ?? ""}`,
  );
  const page = library.value;
  const words = search.trim();
  const query = words.toLowerCase();
  const found = page && findOnPage(page, query);
  const inLibrary = useLibrarySearch(words);
  // Of what is on the screen, even while something else is on its way or has failed to come.
  const creation = useNewDocument(page, library.reload);

  function refresh() {
    void library.reload();
    void inLibrary.reload();
  }

  // The folder that was pressed is gone with the page it stood on.
  const content = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever another page has come
  useEffect(() => {
    if (folderId !== undefined && document.activeElement === document.body)
      content.current?.focus();
  }, [page]);

  if (creation.slug)
    return <Navigate to={buildDocumentPath(creation.slug)} state={{ isNew: true }} />;

  const browse = { isSearched: words !== "", onOpen: setFolderId };
  return (
    <WorkspacePage variant="full">
      <WorkspaceHeader title={text.docsTitle} description={text.docsSubtitle} />
      <div className="sticky top-0 z-1 -my-2 flex flex-wrap gap-2 bg-background py-2">
        <SearchInput
          type="search"
          className="min-w-40 flex-1"
          placeholder={text.docsSearchPlaceholder}
          aria-label={text.docsSearchPlaceholder}
          value={search}
          onValueChange={(typed) => setView({ folderId, search: typed })}
        />
        <Button variant="outline" busy={library.loading} onClick={refresh}>
          <RefreshCw />
          {text.docsRefreshing}
        </Button>
        <Button busy={creation.busy} onClick={creation.create}>
          <Plus />
          {text.docsNewDocument}
        </Button>
        <ActionError error={creation.error} className="w-full" />
      </div>
      <LoadedContent of={library} className="sticky top-12 z-1" placeholder={text.docsLoadingDocs}>
        <div ref={content} tabIndex={-1} className="flex flex-col gap-3 outline-none">
          {found?.mode === "folder" && (
            <FolderTrail folders={found.breadcrumbs} onOpen={setFolderId} />
          )}
          <div className="flex flex-col gap-1.5">
            {found?.mode === "root" && <RootBrowse page={found} {...browse} />}
            {found?.mode === "folder" && <FolderBrowse page={found} {...browse} />}
            {found && words && <FoundElsewhere search={inLibrary} query={query} page={found} />}
          </div>
        </div>
      </LoadedContent>
    </WorkspacePage>
  );
}

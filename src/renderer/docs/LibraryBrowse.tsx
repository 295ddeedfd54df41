import { ChevronRight, Folder } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Link } from "react-router";
import type { DocsBrowsePage, DocumentListItem } from "@/renderer/client/documents/documents";
import { buildDocumentPath } from "@/renderer/client/links/inAppPaths";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { cn } from "@/renderer/kit/classes";
import { LongList } from "@/renderer/kit/LongList";
import { WorkspaceEmpty } from "@/renderer/kit/WorkspacePage";
import { formatDocumentDay } from "./documentTimes";

export const matchesQuery = (text: string | null | undefined, query: string) =>
  (text ?? "").toLowerCase().includes(query);

/** What a page has of it; everything for an empty query, which is in lower case. */
export function findOnPage(page: DocsBrowsePage, query: string): DocsBrowsePage {
  const findDocuments = (documents: DocumentListItem[]) =>
    documents.filter(({ title, summary, slug }) =>
      [title, summary, slug].some((text) => matchesQuery(text, query)),
    );
  if (page.mode === "folder") {
    return {
      ...page,
      childFolders: page.childFolders.filter(({ name }) => matchesQuery(name, query)),
      documents: findDocuments(page.documents),
    };
  }
  return {
    mode: "root",
    recentDocs: findDocuments(page.recentDocs),
    draftDocs: findDocuments(page.draftDocs),
    orgRootDocs: findDocuments(page.orgRootDocs),
    projects: page.projects.filter(({ project }) => matchesQuery(project.name, query)),
  };
}

export const documentsOf = (page: DocsBrowsePage) =>
  page.mode === "folder"
    ? page.documents
    : [...page.recentDocs, ...page.draftDocs, ...page.orgRootDocs];

export const isEmptyPage = (page: DocsBrowsePage) =>
  documentsOf(page).length === 0 &&
  (page.mode === "folder" ? page.childFolders : page.projects).length === 0;

interface LibrarySectionProps {
  title: string;
  count: number;
  startsOpen?: boolean;
  /** A search shows all that it has found, whether the section is open or not, and nothing else. */
  isSearched: boolean;
  children: ReactNode;
}

export function LibrarySection(props: LibrarySectionProps) {
  const { title, count, startsOpen = false, isSearched, children } = props;
  const [isOpen, setOpen] = useState(startsOpen);
  const isShown = isSearched ? count > 0 : isOpen;
  return (
    <section className="not-first:border-t not-first:pt-1.5">
      <h2>
        <button
          type="button"
          aria-expanded={isShown}
          className="-ml-0.5 flex h-8 items-center gap-1.5 rounded-md pr-2"
          onClick={() => setOpen(!isOpen)}
        >
          <ChevronRight
            className={cn("size-3.5 text-muted-foreground", isShown && "rotate-90")}
            aria-hidden
          />
          {title}
          <span className="font-normal text-muted-foreground tabular-nums">{count}</span>
        </button>
      </h2>
      {isShown && children}
    </section>
  );
}

interface DocumentRowProps {
  slug: string;
  title: string;
  updatedAt?: string;
  /** The line below. */
  children?: ReactNode;
}

export function DocumentRow({ slug, title, updatedAt, children }: DocumentRowProps) {
  const { locale } = useLocale();
  return (
    <li data-place={slug}>
      <Link
        to={buildDocumentPath(slug)}
        className="-outline-offset-3 grid grid-cols-[minmax(0,1fr)_auto] gap-x-4 rounded-lg px-3 pt-[7px] pb-2 hover:bg-surface-secondary"
      >
        <h3 className="truncate font-normal font-sans text-sm/5">{title}</h3>
        {updatedAt && (
          <time dateTime={updatedAt} className="text-muted-foreground">
            {formatDocumentDay(updatedAt, locale)}
          </time>
        )}
        {children && <p className="truncate text-muted-foreground">{children}</p>}
      </Link>
    </li>
  );
}

function DocumentList({ documents }: { documents: DocumentListItem[] }) {
  return (
    <ul className="-mx-3">
      <LongList rows={documents}>
        {({ slug, title, summary, updatedAt }) => (
          <DocumentRow key={slug} {...{ slug, title, updatedAt }}>
            {summary}
          </DocumentRow>
        )}
      </LongList>
    </ul>
  );
}

interface FolderTilesProps {
  folders: { id: string; name: string }[];
  onOpen(folderId: string): void;
}

function FolderTiles({ folders, onOpen }: FolderTilesProps) {
  return (
    <ul className="mt-1 mb-2 grid grid-cols-[repeat(auto-fill,minmax(min(13rem,100%),1fr))] gap-2">
      <LongList rows={folders}>
        {({ id, name }) => (
          <li key={id}>
            <button
              type="button"
              className="flex h-10 w-full items-center gap-2 rounded-lg border px-3 text-left hover:bg-surface-secondary"
              onClick={() => onOpen(id)}
            >
              <Folder className="text-muted-foreground" aria-hidden />
              <span className="min-w-0 flex-1 truncate">{name}</span>
              <ChevronRight className="size-3.5 text-muted-foreground" aria-hidden />
            </button>
          </li>
        )}
      </LongList>
    </ul>
  );
}

export const Hint = ({ children }: { children: string }) => (
  <p className="py-1.5 text-muted-foreground">{children}</p>
);

interface BrowseProps<Mode> {
  page: Extract<DocsBrowsePage, { mode: Mode }>;
  /** The page holds only what has been found on it. */
  isSearched: boolean;
  onOpen(folderId: string): void;
}

export function RootBrowse({ page, isSearched, onOpen }: BrowseProps<"root">) {
  const text = getDesktopPagesMessages(useLocale().locale);
  if (isEmptyPage(page)) {
    if (isSearched) return null;
    return <WorkspaceEmpty title={text.docsEmptyTitle} description={text.docsEmptyDesc} />;
  }
  const { recentDocs, draftDocs, orgRootDocs } = page;
  const projects = page.projects.map(({ project, rootFolderId }) => ({
    id: rootFolderId,
    name: project.name,
  }));
  return (
    <>
      <LibrarySection
        title={text.docsSectionRecent}
        count={recentDocs.length}
        startsOpen
        isSearched={isSearched}
      >
        {recentDocs.length > 0 ? (
          <DocumentList documents={recentDocs} />
        ) : (
          <Hint>{text.docsEmptyRecent}</Hint>
        )}
      </LibrarySection>
      {draftDocs.length > 0 && (
        <LibrarySection
          title={text.docsSectionDrafts}
          count={draftDocs.length}
          isSearched={isSearched}
        >
          <DocumentList documents={draftDocs} />
        </LibrarySection>
      )}
      <LibrarySection
        title={text.docsSectionOrg}
        count={orgRootDocs.length}
        isSearched={isSearched}
      >
        {orgRootDocs.length > 0 ? (
          <DocumentList documents={orgRootDocs} />
        ) : (
          <Hint>{text.docsEmptyOrg}</Hint>
        )}
      </LibrarySection>
      <LibrarySection
        title={text.docsProjectsLabel}
        count={projects.length}
        startsOpen
        isSearched={isSearched}
      >
        {projects.length > 0 ? (
          <FolderTiles folders={projects} onOpen={onOpen} />
        ) : (
          <Hint>{text.docsNoProjects}</Hint>
        )}
      </LibrarySection>
    </>
  );
}

export function FolderBrowse({ page, isSearched, onOpen }: BrowseProps<"folder">) {
  const text = getDesktopPagesMessages(useLocale().locale);
  if (isSearched && isEmptyPage(page)) return null;
  const { childFolders, documents } = page;
  return (
    <>
      {childFolders.length > 0 && (
        <LibrarySection
          title={text.docsFoldersLabel}
          count={childFolders.length}
          startsOpen
          isSearched={isSearched}
        >
          <FolderTiles folders={childFolders} onOpen={onOpen} />
        </LibrarySection>
      )}
      {documents.length > 0 ? (
        <DocumentList documents={documents} />
      ) : (
        !isSearched && <Hint>{text.docsEmptyFolder}</Hint>
      )}
    </>
  );
}

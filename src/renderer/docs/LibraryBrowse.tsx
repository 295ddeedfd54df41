import { ChevronRight, Folder } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Link } from "react-router";
import type { DocsBrowsePage, DocumentListItem } from "@/renderer/client/documents";
import { useLocale } from "@/renderer/i18n/locale";
import { getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { cn } from "@/renderer/kit/classes";
import { WorkspaceEmpty } from "@/renderer/kit/WorkspacePage";
import { formatDocumentDay } from "./documentTimes";

export const documentPath = (slug: string) => `/docs/${encodeURIComponent(slug)}`;

const matchesQuery = (text: string | null | undefined, query: string) =>
  (text ?? "").toLowerCase().includes(query);

function findDocuments(documents: DocumentListItem[], query: string) {
  return documents.filter(({ title, summary, slug }) =>
    [title, summary, slug].some((text) => matchesQuery(text, query)),
  );
}

interface LibrarySectionProps {
  title: string;
  count: number;
  startsOpen?: boolean;
  /** A search shows what it has found, whether the section is open or not. */
  forcedOpen: boolean;
  children: ReactNode;
}

function LibrarySection(props: LibrarySectionProps) {
  const { title, count, startsOpen = false, forcedOpen, children } = props;
  const [isOpen, setOpen] = useState(startsOpen);
  const isShown = isOpen || forcedOpen;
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

function DocumentList({ documents }: { documents: DocumentListItem[] }) {
  const { locale } = useLocale();
  return (
    <ul className="-mx-3">
      {documents.map(({ slug, title, summary, updatedAt }) => (
        <li key={slug}>
          <Link
            to={documentPath(slug)}
            className="-outline-offset-3 grid grid-cols-[minmax(0,1fr)_auto] gap-x-4 rounded-lg px-3 pt-[7px] pb-2 hover:bg-surface-secondary"
          >
            <h3 className="truncate font-normal font-sans text-sm/5">{title}</h3>
            <time dateTime={updatedAt} className="text-muted-foreground">
              {formatDocumentDay(updatedAt, locale)}
            </time>
            {summary && <p className="truncate text-muted-foreground">{summary}</p>}
          </Link>
        </li>
      ))}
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
      {folders.map(({ id, name }) => (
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
      ))}
    </ul>
  );
}

const Hint = ({ children }: { children: string }) => (
  <p className="py-1.5 text-muted-foreground">{children}</p>
);

interface BrowseProps<Mode> {
  page: Extract<DocsBrowsePage, { mode: Mode }>;
  /** What to look for, in lower case; empty shows everything. */
  query: string;
  onOpen(folderId: string): void;
}

function NothingFound() {
  const text = getDesktopPagesMessages(useLocale().locale);
  return (
    <WorkspaceEmpty title={text.docsSearchEmptyTitle} description={text.docsSearchEmptyDesc} />
  );
}

export function RootBrowse({ page, query, onOpen }: BrowseProps<"root">) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const recent = findDocuments(page.recentDocs, query);
  const drafts = findDocuments(page.draftDocs, query);
  const ownDocuments = findDocuments(page.orgRootDocs, query);
  const projects = page.projects
    .map(({ project, rootFolderId }) => ({ id: rootFolderId, name: project.name }))
    .filter(({ name }) => matchesQuery(name, query));

  if (recent.length + drafts.length + ownDocuments.length + projects.length === 0) {
    if (query) return <NothingFound />;
    return <WorkspaceEmpty title={text.docsEmptyTitle} description={text.docsEmptyDesc} />;
  }
  const forcedOpen = query !== "";
  return (
    <div className="flex flex-col gap-1.5">
      <LibrarySection
        title={text.docsSectionRecent}
        count={recent.length}
        startsOpen
        forcedOpen={forcedOpen}
      >
        {recent.length > 0 ? (
          <DocumentList documents={recent} />
        ) : (
          <Hint>{text.docsEmptyRecent}</Hint>
        )}
      </LibrarySection>
      {drafts.length > 0 && (
        <LibrarySection
          title={text.docsSectionDrafts}
          count={drafts.length}
          forcedOpen={forcedOpen}
        >
          <DocumentList documents={drafts} />
        </LibrarySection>
      )}
      <LibrarySection
        title={text.docsSectionOrg}
        count={ownDocuments.length}
        forcedOpen={forcedOpen}
      >
        {ownDocuments.length > 0 ? (
          <DocumentList documents={ownDocuments} />
        ) : (
          <Hint>{text.docsEmptyOrg}</Hint>
        )}
      </LibrarySection>
      <LibrarySection
        title={text.docsProjectsLabel}
        count={projects.length}
        startsOpen
        forcedOpen={forcedOpen}
      >
        {projects.length > 0 ? (
          <FolderTiles folders={projects} onOpen={onOpen} />
        ) : (
          <Hint>{text.docsNoProjects}</Hint>
        )}
      </LibrarySection>
    </div>
  );
}

export function FolderBrowse({ page, query, onOpen }: BrowseProps<"folder">) {
  const text = getDesktopPagesMessages(useLocale().locale);
  const folders = page.childFolders.filter(({ name }) => matchesQuery(name, query));
  const documents = findDocuments(page.documents, query);
  if (query && folders.length + documents.length === 0) return <NothingFound />;
  return (
    <div className="flex flex-col gap-1.5">
      {folders.length > 0 && (
        <LibrarySection
          title={text.docsFoldersLabel}
          count={folders.length}
          startsOpen
          forcedOpen={query !== ""}
        >
          <FolderTiles folders={folders} onOpen={onOpen} />
        </LibrarySection>
      )}
      {documents.length > 0 ? (
        <DocumentList documents={documents} />
      ) : (
        <Hint>{text.docsEmptyFolder}</Hint>
      )}
    </div>
  );
}

import { RefreshCw } from "lucide-react";
import { useState } from "react";
import { Link, useSearchParams } from "react-router";
import { ActionError } from "@/renderer/client/ActionError";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useOnward } from "@/renderer/client/links/onward";
import { servicePath } from "@/renderer/client/servicePaths";
import { useLocale } from "@/renderer/i18n/locale";
import { formatDesktopPagesMessage, getDesktopPagesMessages } from "@/renderer/i18n/pages";
import { getDesktopShellMessages } from "@/renderer/i18n/shell";
import { Button, buttonVariants } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { SearchInput } from "@/renderer/kit/Input";
import { LongList } from "@/renderer/kit/LongList";
import { confirm } from "@/renderer/kit/questions";
import { segmentBandClasses, segmentClasses } from "@/renderer/kit/Segmented";
import { Skeleton } from "@/renderer/kit/Status";
import { WorkspaceEmpty, WorkspaceHeader, WorkspacePage } from "@/renderer/kit/WorkspacePage";
import { PluginCard } from "./PluginCard";
import type { PluginShelfAction } from "./shelfActions";
import { keyOfItem, type PluginShelfItem } from "./shelfItems";
import { type PluginShelfState, usePluginShelf } from "./usePluginShelf";

const sections = {
  workers: ["expert"],
  skills: ["skill"],
  connections: ["connection", "local"],
  market: ["expert", "skill", "connection", "local"],
} as const satisfies Record<string, PluginShelfItem["kind"][]>;

type Section = keyof typeof sections;

const parsePluginSection = (name: string | null): Section =>
  name !== null && Object.hasOwn(sections, name) ? (name as Section) : "workers";

function assetsForCapabilitySection(section: Section, { installed, market }: PluginShelfState) {
  if (section === "market") return market;
  const kinds: readonly string[] = sections[section];
  return installed.filter(({ kind }) => kinds.includes(kind));
}

function filterCapabilityAssets(items: PluginShelfItem[], search: string) {
  const query = search.trim().toLowerCase();
  return items.filter(({ title, description, slug }) =>
    [title, description, slug].some((text) => text.toLowerCase().includes(query)),
  );
}

const sectionPath = (section: Section) => `/plugins?section=${section}`;
// Where there is room for two tiles of full width but not for a third one, they stay together.
const gridClasses =
  "grid grid-cols-[repeat(auto-fill,minmax(min(16rem,100%),1fr))] gap-2.5 @max-[49.25rem]:max-w-[44.625rem]";

function uninstallOf({ kind, slug, connectionId }: PluginShelfItem): PluginShelfAction {
  return kind === "connection" && connectionId
    ? { type: "uninstall-connection", connectionId }
    : { type: "uninstall-skill", slug };
}

/** The shelf of the organisation, and the market beside it. */
export function PluginsPage() {
  const { locale } = useLocale();
  const text = getDesktopPagesMessages(locale);
  const shell = getDesktopShellMessages(locale);
  const [parameters] = useSearchParams();
  const section = parsePluginSection(parameters.get("section"));
  const [search, setSearch] = useState("");
  const shelf = usePluginShelf();
  const goOn = useOnward();
  const offered = assetsForCapabilitySection(section, shelf);
  const items = filterCapabilityAssets(offered, search);
  const isMarket = section === "market";

  function order(action: PluginShelfAction) {
    void shelf.runAction(action, (made) => {
      if (action.type === "fork-expert") goOn(servicePath`/plugins/experts/${String(made)}`);
    });
  }

  async function remove(item: PluginShelfItem) {
    const question = formatDesktopPagesMessage(text.pluginsUninstallConfirm, { name: item.title });
    if (await confirm(question, { destructive: true })) order(uninstallOf(item));
  }

  const labels: Record<Section, string> = {
    workers: text.pluginsSectionWorkers,
    skills: text.pluginsSectionSkills,
    connections: text.pluginsSectionConnections,
    market: text.pluginsSectionMarket,
  };
  const kinds = [
    ["expert", text.pluginsKindExpert],
    ["skill", text.pluginsKindSkill],
    ["connection", text.pluginsKindConnection],
    ["local", text.pluginsKindLocal],
  ] as const;

  return (
    <WorkspacePage variant="full">
      <WorkspaceHeader
        title={text.pluginsTitle}
        description={text.pluginsSubtitle}
        actions={
          <Button variant="outline" size="sm" busy={shelf.loading} onClick={shelf.reload}>
            <RefreshCw />
            {shell.refresh}
          </Button>
        }
      />
      <div className="flex flex-wrap items-center gap-2.5">
        <SearchInput
          type="search"
          className="min-w-48 max-w-79 flex-1"
          placeholder={text.pluginsSearchPlaceholder}
          aria-label={text.pluginsSearchPlaceholder}
          value={search}
          onChange={(event) => setSearch(event.target.value)}
        />
        <nav aria-label={text.pluginsTabsAria} className={cn(segmentBandClasses, "p-1")}>
          {(Object.keys(sections) as Section[]).map((each) => (
            <Link
              key={each}
              replace
              to={sectionPath(each)}
              aria-current={each === section ? "page" : undefined}
              className={cn(segmentClasses(each === section), "h-7 px-3.5")}
              onClick={() => setSearch("")}
            >
              {labels[each]}
            </Link>
          ))}
        </nav>
      </div>
      <ActionError error={shelf.actionError} />
      <LoadedContent
        of={shelf.sections[section]}
        placeholder={items.length === 0 ? <WaitingTiles /> : undefined}
        empty={
          items.length === 0 && (
            <WorkspaceEmpty {...emptyTexts(offered.length > 0 ? "search" : section, text)} />
          )
        }
      />
      {items.length === 0 && !isMarket && !shelf.loading && (
        <Link
          replace
          to={sectionPath("market")}
          className={cn(buttonVariants({ variant: "link" }), "w-fit self-center")}
          onClick={() => setSearch("")}
        >
          {text.pluginsGoMarket}
        </Link>
      )}
      {kinds.map(([kind, label]) => {
        const group = items.filter((item) => item.kind === kind);
        return (
          group.length > 0 && (
            <section key={kind} className="@container">
              <h2 className="mb-2 text-muted-foreground text-ui">{label}</h2>
              <ul className={gridClasses}>
                <LongList rows={group}>
                  {(item) => (
                    <PluginCard
                      key={keyOfItem(item)}
                      item={item}
                      busy={shelf.isBusy(item)}
                      onAction={order}
                      onRemove={remove}
                    />
                  )}
                </LongList>
              </ul>
            </section>
          )
        );
      })}
    </WorkspacePage>
  );
}

function emptyTexts(section: Section | "search", text: ReturnType<typeof getDesktopPagesMessages>) {
  if (section === "search") {
    return { title: text.pluginsSearchEmptyTitle, description: text.pluginsSearchEmptyDesc };
  }
  return section === "market"
    ? { title: text.pluginsEmptyMarketTitle, description: text.pluginsEmptyMarketDesc }
    : { title: text.pluginsEmptyInstalledTitle, description: text.pluginsEmptyInstalledDesc };
}

function WaitingTiles() {
  return (
    <div className="@container">
      {/* As high as the heading that comes. */}
      <Skeleton className="mt-1 mb-3 w-12" />
      <div className={gridClasses}>
        {["w-24", "w-32", "w-20"].map((width) => (
          <div key={width} className="flex h-20 items-center gap-3 rounded-xl border px-3">
            <Skeleton className="size-10 rounded-lg" />
            <div className="grid flex-1 gap-2">
              <Skeleton className={width} />
              <Skeleton className="w-4/5" />
            </div>
          </div>
        ))}
      </div>
    </div>
  );
}

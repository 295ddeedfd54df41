import { useState } from "react";
import { formatApiError } from "@/renderer/client/errors";
import { createEventRelation, getEventRelations } from "@/renderer/client/events/eventRelations";
import { type FoundEvent, searchEvents } from "@/renderer/client/events/eventSearch";
import { LoadedContent } from "@/renderer/client/LoadedContent";
import { useLoaded } from "@/renderer/client/loading";
import { carryOut } from "@/renderer/client/orders";
import { refreshScreen } from "@/renderer/client/screenLoad";
import { useLocale } from "@/renderer/i18n/locale";
import { useAction } from "@/renderer/kit/action";
import { Button } from "@/renderer/kit/Button";
import { cn } from "@/renderer/kit/classes";
import { useBorrowedFocus } from "@/renderer/kit/focus";
import { SearchInput } from "@/renderer/kit/Input";
import { useRestingText } from "@/renderer/kit/resting";
import { getDiscussionMessages } from "./discussionMessages";

type Side = "parent" | "child";

interface FoundEventCellProps {
  event: FoundEvent;
  /** What the event is already to the one on the screen. */
  boundAs: Side | null;
  busy: boolean;
  onBind(as: Side): void;
}

function FoundEventCell({ event, boundAs, busy, onBind }: FoundEventCellProps) {
  const text = getDiscussionMessages(useLocale().locale);
  const buttons = [
    {
      as: "parent" as const,
      label: boundAs === "parent" ? text.isParent : text.bindAsParent,
      title: {
        parent: text.isParentTitle,
        child: text.childIsNoParent,
        none: text.bindAsParentTitle,
      },
    },
    {
      as: "child" as const,
      label: boundAs === "child" ? text.isChild : text.bindAsChild,
      title: {
        parent: text.parentIsNoChild,
        child: text.isChildTitle,
        none: text.bindAsChildTitle,
      },
    },
  ];
  return (
    <li className={cn("flex min-h-12 items-center gap-2 px-2.5 py-1.5", busy && "opacity-50")}>
      <span className="min-w-0 flex-1">
        <b className="block truncate">{event.title}</b>
        <span className="block truncate text-muted-foreground text-xs">{event.slug}</span>
      </span>
      {buttons.map(({ as, label, title }) => (
        <Button
          key={as}
          variant="outline"
          size="xs"
          title={title[boundAs ?? "none"]}
          disabled={busy || boundAs !== null}
          focusableWhenDisabled
          className="aria-disabled:pointer-events-auto aria-disabled:cursor-not-allowed"
          onClick={() => onBind(as)}
        >
          {label}
        </Button>
      ))}
    </li>
  );
}

/** Binds an event to others as their parent or their child. */
export function EventRelationsPanel({ eventId }: { eventId: string }) {
  const { locale } = useLocale();
  const text = getDiscussionMessages(locale);
  const [query, setQuery] = useState("");
  const wanted = useRestingText(query.trim());
  const field = useBorrowedFocus<HTMLInputElement>();
  const binding = useAction<string>();

  const relations = useLoaded(eventId, () => getEventRelations(eventId));
  const found = useLoaded(wanted ? eventId : null, () => searchEvents(wanted, eventId), wanted);
  const isSearching = query.trim() !== wanted || found.loading;
  const events = found.error === undefined ? (found.value ?? []) : [];

  function boundAs({ id }: FoundEvent): Side | null {
    const { parents = [], children = [] } = relations.value ?? {};
    if (parents.includes(id)) return "parent";
    return children.includes(id) ? "child" : null;
  }

  async function bind({ id }: FoundEvent, as: Side) {
    const [parentEventId, childId] = as === "parent" ? [id, eventId] : [eventId, id];
    const relation = { parentEventId, relationType: "GROUPING", sortOrder: 0 };
    async function look() {
      const { parents } = await getEventRelations(childId);
      if (!parents.includes(parentEventId)) throw new Error("Not bound yet");
    }
    const isBound = await binding.run(async () => {
      try {
        await carryOut(() => createEventRelation(childId, relation), look);
      } finally {
        // Also after a failure, which may have lost nothing but its answer.
        await relations.reload();
        // The screen around shows what the event is bound to.
        refreshScreen();
      }
    }, id);
    if (!isBound) return;
    setQuery("");
    field.current?.focus();
  }

  return (
    <section className="flex max-h-[min(40vh,320px)] flex-col -mx-1 gap-2 overflow-y-auto px-1 pt-4 pb-2">
      {binding.error !== undefined && (
        <p role="alert" className="whitespace-pre-line text-destructive text-xs">
          {text.bindFailed}: {formatApiError(binding.error, locale)}
        </p>
      )}
      <SearchInput
        ref={field}
        value={query}
        placeholder={text.searchPlaceholder}
        aria-label={text.searchPlaceholder}
        onChange={(event) => setQuery(event.target.value)}
      />
      <LoadedContent of={relations} failure={text.relationsLoadFailed}>
        {query === "" && <p className="text-muted-foreground text-xs">{text.bindHint}</p>}
        {query !== "" && (
          <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(100%,22rem),1fr))] rounded-lg border">
            {isSearching || events.length === 0 ? (
              <li className="px-2.5 py-3 text-muted-foreground text-xs">
                {!query.trim() && text.searchEmpty}
                {query.trim() && (isSearching ? text.searchBusy : text.nothingFound)}
              </li>
            ) : (
              events.map((event) => (
                <FoundEventCell
                  key={event.id}
                  event={event}
                  boundAs={boundAs(event)}
                  busy={binding.isBusy(event.id)}
                  onBind={(as) => void bind(event, as)}
                />
              ))
            )}
          </ul>
        )}
      </LoadedContent>
    </section>
  );
}

import {
  ArrowUpRight,
  ChevronDown,
  ChevronsUp,
  Clock,
  Database,
  GitFork,
  Layers,
  Link2,
  ListOrdered,
  Lock,
  type LucideIcon,
  Play,
  Zap,
} from "lucide-react";
import { useState } from "react";
import { Link } from "react-router";
import { buildFeedEventPath } from "@/renderer/client/links/inAppPaths";
import { getEventDetailCopy } from "@/renderer/i18n/event";
import { useLocale } from "@/renderer/i18n/locale";
import { getRelationPerspectiveLabel } from "@/renderer/i18n/relations";
import { cn } from "@/renderer/kit/classes";
import { Bead } from "@/renderer/kit/Status";
import type { RelationEdge } from "../relationEdges";

type Colour = "grouping" | "sequential" | "dependency" | "reference";

const appearances: Record<string, [Colour, LucideIcon]> = {
  grouping: ["grouping", Layers],
  timeline: ["sequential", Clock],
  sequential: ["sequential", ListOrdered],
  dependency: ["dependency", Lock],
  blocking: ["dependency", Lock],
  blocked_by: ["dependency", Lock],
  trigger_auto: ["dependency", Zap],
  trigger_manual: ["dependency", Play],
  conditional: ["dependency", GitFork],
  output_input: ["dependency", Database],
  data_dependency: ["dependency", Database],
};

function appearanceOf(relationType: string) {
  const [colour, Icon] = appearances[relationType.toLowerCase()] ?? ["reference", Link2];
  const token = `var(--relation-legend-${colour})`;
  const tint = (share: number) => ({
    color: token,
    backgroundColor: `color-mix(in oklab, ${token} ${share}%, transparent)`,
  });
  return { Icon, tint };
}

interface RelationPillProps {
  relationType: string;
  perspective: "asParent" | "asChild";
}

function RelationPill({ relationType, perspective }: RelationPillProps) {
  const { locale } = useLocale();
  return (
    <span
      className="shrink-0 rounded-full px-2 text-2xs/5"
      style={appearanceOf(relationType).tint(10)}
    >
      {getRelationPerspectiveLabel(locale, relationType, perspective)}
    </span>
  );
}

const rowClasses = "flex h-7 items-center gap-2 rounded-md";

/** A neighbour without an address opens by its id; one that has neither is only named. */
function Neighbour({ id, slug, title }: RelationEdge) {
  const name = slug || id;
  const classes = "min-w-0 flex-1 truncate";
  if (!name) {
    return (
      <span title={title} className={classes}>
        {title}
      </span>
    );
  }
  return (
    <Link
      to={buildFeedEventPath(name)}
      state={slug ? null : { eventId: id }}
      title={title}
      className={cn(classes, "rounded-sm hover:underline")}
    >
      {title}
    </Link>
  );
}

/** Shown before the rest folds; a single row more is not worth a button. */
const SHOWN = 5;

function Children({ edges }: { edges: RelationEdge[] }) {
  const text = getEventDetailCopy(useLocale().locale);
  const [isExpanded, setExpanded] = useState(false);
  const isLong = edges.length > SHOWN + 1;
  const shown = isLong && !isExpanded ? edges.slice(0, SHOWN) : edges;
  const Chevron = isExpanded ? ChevronsUp : ChevronDown;
  return (
    <div className="ml-[3px] border-l pl-3">
      <ul aria-label={text.relationTreeChildren}>
        {shown.map((edge) => {
          const { relationId, relationType } = edge;
          const { Icon, tint } = appearanceOf(relationType);
          return (
            <li key={relationId} className={rowClasses}>
              <span
                aria-hidden
                className="grid size-5 shrink-0 place-items-center rounded-sm"
                style={tint(12)}
              >
                <Icon className="size-3 stroke-2" />
              </span>
              <Neighbour {...edge} />
              {relationType.toLowerCase() !== "grouping" && (
                <RelationPill relationType={relationType} perspective="asChild" />
              )}
            </li>
          );
        })}
      </ul>
      {isLong && (
        <button
          type="button"
          className={cn(rowClasses, "w-full text-muted-foreground hover:text-foreground")}
          onClick={() => setExpanded(!isExpanded)}
        >
          <Chevron aria-hidden className="mx-0.5 size-4" />
          {isExpanded ? text.relationTreeCollapse : text.relationTreeShowRest(edges.length - SHOWN)}
        </button>
      )}
    </div>
  );
}

interface EventRelationGraphMiniProps {
  title: string;
  parents: RelationEdge[];
  relatedChildren: RelationEdge[];
}

/** The event among its neighbours, each a way to its own page. */
export function EventRelationGraphMini(props: EventRelationGraphMiniProps) {
  const { title, parents, relatedChildren } = props;
  const text = getEventDetailCopy(useLocale().locale);
  return (
    <nav aria-label={text.relationGraphAriaNav}>
      {parents.length > 0 && (
        <ul aria-label={text.relationTreeParents}>
          {parents.map((edge) => (
            <li key={edge.relationId} className={rowClasses}>
              <ArrowUpRight aria-hidden className="-ml-1 size-4 shrink-0 text-muted-foreground" />
              <Neighbour {...edge} />
              <RelationPill relationType={edge.relationType} perspective="asParent" />
            </li>
          ))}
        </ul>
      )}
      <div className={rowClasses}>
        <Bead state="unread" className="mr-1" />
        <b title={title} className="min-w-0 flex-1 truncate">
          {title}
        </b>
        <span className="shrink-0 text-muted-foreground text-xs">{text.relationTreeCurrent}</span>
      </div>
      {relatedChildren.length > 0 && <Children edges={relatedChildren} />}
    </nav>
  );
}

import type { DesktopEventDetail } from "./desktopEvent";

/** A neighbour of the event, and how the two are related. */
export interface RelationEdge {
  relationId: string;
  relationType: string;
  /** Known of those that hang under the event. */
  id: string | null;
  /** Empty for a neighbour without an address of its own. */
  slug: string;
  title: string;
}

const withoutDoubles = (edges: RelationEdge[]) => [
  ...new Map(edges.map((edge) => [edge.relationId, edge])).values(),
];

/** The events that this one hangs under, and those that hang under it. */
export function toDesktopRelationGraph({ parents, relationGroups }: DesktopEventDetail) {
  return {
    parents: withoutDoubles(
      parents.map(({ relationId, relationType, slug, title }) => ({
        relationId: slug ? `${slug}-${relationType}` : relationId,
        relationType,
        id: null,
        slug,
        title,
      })),
    ),
    children: withoutDoubles(
      relationGroups.flatMap(({ type, items }) =>
        items.map(({ id, slug, title }) => ({
          relationId: `${slug || id || title}-${type}`,
          relationType: type,
          id,
          slug,
          title,
        })),
      ),
    ),
  };
}

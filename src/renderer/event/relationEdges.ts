import type { DesktopEventDetail } from "./desktopEvent";

/** A neighbour of the event, and how the two are related. */
export interface RelationEdge {
  relationId: string;
  relationType: string;
  slug: string;
  title: string;
}

const edgeOf = (relationType: string, { slug, title }: { slug: string; title: string }) => ({
  relationId: `${slug}-${relationType}`,
  relationType,
  slug,
  title,
});

const withoutDoubles = (edges: RelationEdge[]) => [
  ...new Map(edges.map((edge) => [edge.relationId, edge])).values(),
];

/** The events that this one hangs under, and those that hang under it. */
export function toDesktopRelationGraph({ parents, relationGroups }: DesktopEventDetail) {
  return {
    parents: withoutDoubles(parents.map((parent) => edgeOf(parent.relationType, parent))),
    children: withoutDoubles(
      relationGroups.flatMap(({ type, items }) => items.map((item) => edgeOf(type, item))),
    ),
  };
}

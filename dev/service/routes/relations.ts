/*
 * Shows which events stand above and below an event, and links it to a parent. The event in the
 * path is the child in a new relation, and the body names the parent. The relations live in their
 * own store, keyed by id.
 */
import { type Base, bodyOf, recordOf, refusal, requireEditor } from "../call";
import { childRelations, parentRelations } from "../replies/events";
import type { RelationType } from "../store/events";
import { newId, select, store } from "../store/store";
import { eventOf } from "./events";

interface NewRelation {
  parentEventId: string;
  relationType: RelationType;
  sortOrder: number;
}

export function serveRelations(runtime: Base): void {
  const relations = "/v1/events/by-id/:id/relations";

  runtime.get(relations, (call) => {
    const { id } = eventOf(call);
    // Parents and children share this shape; the peer is the event at the other end, cut down to
    // what a link needs.
    const reply = ({ peer, ...relation }: ReturnType<typeof childRelations>[number]) => ({
      relationId: relation.id,
      relationType: relation.relationType,
      sortOrder: relation.sortOrder,
      peer: { id: peer.id, slug: peer.slug, title: peer.title },
    });
    return call.json({
      parents: parentRelations(id).map(reply),
      children: childRelations(id).map(reply),
    });
  });

  runtime.post(relations, async (call) => {
    const child = eventOf(call);
    requireEditor(call);
    const {
      parentEventId,
      relationType = "GROUPING",
      sortOrder = 0,
    } = await bodyOf<NewRelation>(call);
    const parent = recordOf(call, store.event, parentEventId);
    // Finds relations whose two ends both lie among these two events, whichever is the parent. If
    // A is already the parent of B, a request to make B the parent of A is therefore refused as
    // well.
    const related = select(store.relation, ({ parentEventId: one, childEventId: other }) =>
      [one, other].every((id) => id === child.id || id === parent.id),
    );
    if (parent === child || related.length) throw refusal(409, "两条动态已有关联");
    const id = newId("rel");
    store.relation.set(id, {
      id,
      parentEventId: parent.id,
      childEventId: child.id,
      relationType,
      sortOrder,
      titleOverride: null,
      isPinned: false,
    });
    return call.json({});
  });
}

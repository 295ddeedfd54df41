import { api } from "../requests";
import { servicePath } from "../servicePaths";

interface EventRelationLink {
  relationId: string;
  relationType: string;
  sortOrder: number;
  /** The event at the other end. */
  peer: { id: string; slug: string; title: string };
}

interface EventRelations {
  parents: EventRelationLink[];
  children: EventRelationLink[];
}

export function getEventRelations(eventId: string) {
  const path = servicePath`/v1/events/by-id/${eventId}/relations`;
  return api.get<EventRelations>(path);
}

export function createEventRelation(
  childEventId: string,
  relation: { parentEventId: string; relationType: string; sortOrder: number },
) {
  const path = servicePath`/v1/events/by-id/${childEventId}/relations`;
  return api.post(path, relation);
}

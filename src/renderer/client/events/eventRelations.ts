import type { ServiceCredentials } from "../http";
import { fetchApiJson, sendJson } from "../requests";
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

export function getEventRelations(
  apiBaseUrl: string,
  eventId: string,
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/events/by-id/${eventId}/relations`;
  return fetchApiJson<EventRelations>(apiBaseUrl, path, credentials);
}

export function createEventRelation(
  apiBaseUrl: string,
  childEventId: string,
  relation: { parentEventId: string; relationType: string; sortOrder: number },
  credentials: ServiceCredentials,
) {
  const path = servicePath`/v1/events/by-id/${childEventId}/relations`;
  return sendJson("POST", apiBaseUrl, path, credentials, relation);
}

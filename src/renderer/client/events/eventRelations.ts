import { api } from "../requests";
import { servicePath } from "../servicePaths";
import { recordOrNull, recordsIfAny, textOf } from "../serviceRecords";

/** The events at the other ends of such links. */
const peersIn = (reply: unknown, side: "parents" | "children") =>
  recordsIfAny(reply, side).map(({ peer }) => textOf(recordOrNull(peer)?.id));

/** The ids of the events that this one hangs under, and of those that hang under it. */
export async function getEventRelations(eventId: string) {
  const reply = await api.get(servicePath`/v1/events/by-id/${eventId}/relations`);
  return { parents: peersIn(reply, "parents"), children: peersIn(reply, "children") };
}

export function createEventRelation(
  childEventId: string,
  relation: { parentEventId: string; relationType: string; sortOrder: number },
) {
  const path = servicePath`/v1/events/by-id/${childEventId}/relations`;
  return api.post(path, relation);
}

import { web } from "../requests";
import { withQuery } from "../servicePaths";
import { listReader, recordOrNull, textOf } from "../serviceRecords";

const readHits = listReader({ id: textOf, title: textOf, slug: textOf });

export type FoundEvent = ReturnType<typeof readHits>[number];

/** Events whose title or address holds the text, but for the excluded one. */
export async function searchEvents(query: string, excludeId?: string) {
  const path = withQuery("/api/events/search", { q: query, excludeId });
  return readHits(recordOrNull(await web.get(path))?.events);
}

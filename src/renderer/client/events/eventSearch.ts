import { web } from "../requests";
import { withQuery } from "../servicePaths";
import { type FieldsOf, readFields, recordsIfAny, textOf } from "../serviceRecords";

const hitFields = { id: textOf, title: textOf, slug: textOf };

export type FoundEvent = FieldsOf<typeof hitFields>;

/** Events whose title or address holds the text, but for the excluded one. */
export async function searchEvents(query: string, excludeId?: string) {
  const path = withQuery("/api/events/search", { q: query, excludeId });
  return recordsIfAny(await web.get(path), "events").map((event) => readFields(event, hitFields));
}

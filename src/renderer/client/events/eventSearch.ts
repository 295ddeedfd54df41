import type { ServiceCredentials } from "../http";
import { fetchWebAuthJson } from "../requests";
import { withQuery } from "../servicePaths";
import { listReader, recordOrNull, textOf } from "../serviceRecords";

const readHits = listReader({ id: textOf, title: textOf, slug: textOf });

/** Events whose title or address holds the text. */
export async function searchEvents(
  webBaseUrl: string,
  query: string,
  credentials: ServiceCredentials,
) {
  const path = withQuery("/api/events/search", { q: query });
  return readHits(recordOrNull(await fetchWebAuthJson(webBaseUrl, path, credentials))?.events);
}

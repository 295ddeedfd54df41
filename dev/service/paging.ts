interface Page<Row> {
  rows: Row[];
  nextCursor: string | null;
}

/**
 * A page of rows, the latest first. The cursor names the last row sent, so that a new row on
 * top doesn't shift the next page.
 */
export function pageOf<Row extends { id: string }>(
  rows: Row[],
  timeOf: (row: Row) => string,
  limit: number,
  cursor?: string | null,
): Page<Row> {
  const place = (row: Row) => `${timeOf(row)} ${row.id}`;
  const after = cursor && Buffer.from(cursor, "base64url").toString();
  const sorted = rows
    .filter((row) => !after || place(row) < after)
    .sort((one, other) => (place(one) < place(other) ? 1 : -1));
  const page = sorted.slice(0, limit);
  const last = page.at(-1);
  return {
    rows: page,
    nextCursor:
      last && sorted.length > limit ? Buffer.from(place(last)).toString("base64url") : null,
  };
}

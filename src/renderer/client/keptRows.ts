/**
 * Leaves rows that a new list lacks, but that somebody works with, above what has followed them. What
 * is new comes before them.
 */
export function keepRows<Row extends { id: string }>(
  rows: Row[],
  shown: Row[],
  isInUse: (id: string) => boolean,
) {
  const list = [...rows];
  let place = list.length;
  for (const row of shown.toReversed()) {
    const index = list.findIndex(({ id }) => id === row.id);
    if (index >= 0) place = index;
    else if (isInUse(row.id)) list.splice(place, 0, row);
  }
  return list;
}

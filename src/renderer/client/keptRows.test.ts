import { expect, test } from "vitest";
import { keepRows } from "./keptRows";

const rows = (ids: string) => [...ids].map((id) => ({ id }));

test.each([
  ["nbce", "nabcde"],
  ["nm", "nmad"],
  ["", "ad"],
])("in %j, rows in use stand above what has followed them", (ids, kept) => {
  const list = keepRows(rows(ids), rows("abcde"), (id) => "ad".includes(id));
  expect(list).toEqual(rows(kept));
});

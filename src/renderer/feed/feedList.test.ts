import { expect, test } from "vitest";
import {
  type FeedEventSummary,
  normalizeFeedEventSummary,
} from "@/renderer/client/events/feedEvents";
import { appendPage, endLike, goesAsFar } from "./feedList";

const events = (ids: string) => [...ids].map((id) => normalizeFeedEventSummary({ id }));
const page = (ids: string, nextCursor: string | null) => ({ events: events(ids), nextCursor });
const idsOf = (events: FeedEventSummary[]) => events.map(({ id }) => id).join("");

test("an event that a further page repeats is listed once", () => {
  const { events, nextCursor } = appendPage(page("abc", "c"), page("cde", null));
  expect([idsOf(events), nextCursor]).toEqual(["abcde", null]);
});

test.each([
  ["goes on", "xabcdef", "xabcd", "2"],
  ["goes on, and whose last event has gone", "xabcef", "xabc", "2"],
  ["goes on before its last page", "xaefgh", "xae", "2"],
  ["ends there, too", "xabcd", "xabcd", "3"],
  ["has news alone", "wxyz", "wxyz", "3"],
])("a new list that %s ends where the shown one does", (_how, ids, shown, cursor) => {
  const list = page(ids, "3");
  const { events, nextCursor } = endLike(page("abcd", "1"), list, page(ids.slice(0, 3), "2"));
  expect([idsOf(events), nextCursor]).toEqual([shown, cursor]);
});

test.each([
  ["as far", "abcd", true],
  ["not as far", "abc", false],
  ["not as far, with news alone", "xyz", false],
  ["not as far, since the last one has moved up", "dabc", false],
  ["as far, although the last one has gone", "abce", true],
  ["not as far, with twice as many", "stuvwxyz", true],
])("a new list goes %s", (_how, ids, isEnough) => {
  expect(goesAsFar(page(ids, null), page("abcd", null))).toBe(isEnough);
});

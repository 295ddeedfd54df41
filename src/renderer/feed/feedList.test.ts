import { expect, test } from "vitest";
import {
  type FeedEventSummary,
  normalizeFeedEventSummary,
} from "@/renderer/client/events/feedEvents";
import { appendPage, goesAsFar } from "./feedList";

const events = (ids: string) => [...ids].map((id) => normalizeFeedEventSummary({ id }));
const page = (ids: string, nextCursor: string | null) => ({ events: events(ids), nextCursor });
const idsOf = (events: FeedEventSummary[]) => events.map(({ id }) => id).join("");

test("an event that a further page repeats is listed once", () => {
  const { events, nextCursor } = appendPage(page("abc", "c"), page("cde", null));
  expect([idsOf(events), nextCursor]).toEqual(["abcde", null]);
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

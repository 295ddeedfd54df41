import { expect, test } from "vitest";
import {
  type FeedEventSummary,
  normalizeFeedEventSummary,
} from "@/renderer/client/events/feedEvents";
import { appendPage, renewFirstPage } from "./feedList";

/** A capital stands for an event with news. */
const events = (ids: string) =>
  [...ids].map((id) => {
    const lastActivityAt = id === id.toLowerCase() ? "2025-03-01" : "2025-03-02";
    return normalizeFeedEventSummary({ id: id.toLowerCase(), lastActivityAt });
  });
const page = (ids: string, nextCursor: string | null) => ({ events: events(ids), nextCursor });
const idsOf = (events: FeedEventSummary[]) => events.map(({ id }) => id).join("");

test("an event that a further page repeats is listed once", () => {
  const { events, nextCursor } = appendPage(page("abc", "c"), page("cde", null));
  expect([idsOf(events), nextCursor]).toEqual(["abcde", null]);
});

test.each([
  ["the same", "abc", "abcdef", "f"],
  ["a new event", "nab", "nabcdef", "f"],
  ["an event from below that has moved up", "Eab", "eabcdf", "f"],
  ["one event less", "acd", "acdef", "f"],
  ["all that was there", "abcdef", "abcdef", "new"],
])("a renewed first page with %s keeps what stands below it", (_what, ids, shown, cursor) => {
  const renewed = renewFirstPage(page("abcdef", "f"), page(ids, "new"));
  expect(renewed && [idsOf(renewed.events), renewed.nextCursor]).toEqual([shown, cursor]);
});

test.each([
  ["new", "xyz"],
  ["new or has moved up", "xCA"],
])("a first page on which everything is %s joins nothing", (_what, ids) => {
  expect(renewFirstPage(page("abc", "c"), page(ids, "z"))).toBeNull();
});

test("a list that fits on one page is taken as it is", () => {
  expect(renewFirstPage(page("abcd", null), page("ab", null))).toEqual(page("ab", null));
});

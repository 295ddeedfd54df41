import { expect, test } from "vitest";
import {
  type FeedEventSummary,
  normalizeFeedEventSummary,
} from "@/renderer/client/events/feedEvents";
import { appendPage, keepEvents, renewFirstPage } from "./feedList";

const events = (ids: string) => [...ids].map((id) => normalizeFeedEventSummary({ id }));
const page = (ids: string, nextCursor: string | null) => ({ events: events(ids), nextCursor });
const idsOf = (events: FeedEventSummary[]) => events.map(({ id }) => id).join("");

test("an event that a further page repeats is listed once", () => {
  const { events, nextCursor } = appendPage(page("abc", "c"), page("cde", null));
  expect([idsOf(events), nextCursor]).toEqual(["abcde", null]);
});

test.each([
  ["the same", "abc", "abcdef", "f"],
  ["a new event", "nab", "nabcdef", "f"],
  ["an event from below that has moved up", "eab", "eabcdf", "f"],
  ["one event less", "acd", "acdef", "f"],
  ["all that was there", "abcdef", "abcdef", "new"],
])("a renewed first page with %s keeps what stands below it", (_what, ids, shown, cursor) => {
  const renewed = renewFirstPage(page("abcdef", "f"), page(ids, "new"));
  expect(renewed && [idsOf(renewed.events), renewed.nextCursor]).toEqual([shown, cursor]);
});

test("a first page on which everything is new joins nothing", () => {
  expect(renewFirstPage(page("abc", "c"), page("xyz", "z"))).toBeNull();
});

test("events in use stay in their place", () => {
  const isInUse = (id: string) => "ad".includes(id);
  expect(idsOf(keepEvents(events("cbe"), events("abcde"), isInUse))).toBe("acdbe");
  expect(idsOf(keepEvents([], events("abcde"), isInUse))).toBe("ad");
});

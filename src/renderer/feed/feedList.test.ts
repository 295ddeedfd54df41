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
  ["as far", [9, 8, 7], true],
  ["not as far", [9, 8], false],
  ["not as far, with twice as many", [9, 9, 9, 9, 9, 8], true],
])("a new list goes %s", (_how, times, isEnough) => {
  const list = (times: number[]) => ({
    events: times.map((time) =>
      normalizeFeedEventSummary({ id: "a", lastActivityAt: `2025-03-0${time}` }),
    ),
    nextCursor: null,
  });
  expect(goesAsFar(list(times), list([9, 8, 7]))).toBe(isEnough);
});

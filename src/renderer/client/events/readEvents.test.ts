// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { beginMemberScope } from "../session/memberScope";
import { normalizeFeedEventSummary } from "./feedEvents";
import { applyRememberedRead, readEvents, rememberReadEventId } from "./readEvents";

const TEN = Date.parse("2025-03-01T10:00:00Z");

/** Which of an event and its child still show as new. */
function unread(lastActivityAt: string | null) {
  const childEvent = { id: "child", slug: "c", title: "C", lastActivityAt, isRead: false };
  const event = normalizeFeedEventSummary({
    id: "event",
    isUnread: true,
    lastActivityAt,
    parentRelations: [{ id: "r", childEvent }],
  });
  const [shown] = applyRememberedRead([event], readEvents.get());
  return [shown?.isUnread, shown?.parentRelations[0]?.childEvent.isRead === false];
}

test("an opened event is read until something happens there, for whoever has opened it", () => {
  vi.useFakeTimers({ now: TEN });
  beginMemberScope({ personId: "ann", organizationId: "o" });
  expect(unread("2025-03-01T09:59:00Z")).toEqual([true, true]);
  rememberReadEventId("event");
  expect(unread("2025-03-01T09:59:00Z")).toEqual([false, true]);
  rememberReadEventId("child");
  expect(unread("2025-03-01T09:59:00Z")).toEqual([false, false]);
  expect(unread(null)).toEqual([false, false]);
  expect(unread("2025-03-01T10:05:00Z")).toEqual([true, true]);

  beginMemberScope({ personId: "bob", organizationId: "o" });
  expect(unread("2025-03-01T09:59:00Z")).toEqual([true, true]);
});

test("the 200 events that were opened last are remembered", () => {
  for (let id = 0; id < 200; id++) rememberReadEventId(`e${id}`);
  rememberReadEventId("e0");
  rememberReadEventId("one more");
  const remembered = [...readEvents.get().keys()];
  expect([remembered.length, remembered[0], remembered.at(-2)]).toEqual([200, "e2", "e0"]);
});

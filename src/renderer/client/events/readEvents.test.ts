// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { beginMemberScope } from "../session/memberScope";
import { normalizeFeedEventSummary } from "./feedEvents";
import { applyRememberedRead, readEvents, rememberReadEventId } from "./readEvents";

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
  beginMemberScope({ personId: "ann", organizationId: "o" });
  const seen = "2025-03-01T09:59:00Z";
  expect(unread(seen)).toEqual([true, true]);
  rememberReadEventId("event", seen);
  expect(unread(seen)).toEqual([false, true]);
  rememberReadEventId("child", seen);
  expect(unread(seen)).toEqual([false, false]);
  expect(unread(null)).toEqual([false, false]);
  expect(unread("2025-03-01T09:59:01Z")).toEqual([true, true]);

  beginMemberScope({ personId: "bob", organizationId: "o" });
  expect(unread(seen)).toEqual([true, true]);
});

test("the 200 events that were opened last are remembered", () => {
  for (let id = 0; id < 200; id++) rememberReadEventId(`e${id}`, null);
  rememberReadEventId("e0", null);
  rememberReadEventId("one more", null);
  const remembered = [...readEvents.get().keys()];
  expect([remembered.length, remembered[0], remembered.at(-2)]).toEqual([200, "e2", "e0"]);
});

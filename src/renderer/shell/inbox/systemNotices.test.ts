import { expect, test } from "vitest";
import type { NotificationItem } from "@/renderer/client/notifications";
import { takeNews } from "./systemNotices";

const item = (id: string, read = false): NotificationItem => ({
  id,
  type: "MENTION",
  href: "/feed",
  summary: id,
  actorLabel: null,
  createdAt: "2025-03-07T09:30:00.000Z",
  readAt: read ? "2025-03-07T09:31:00.000Z" : null,
});

function news(...items: NotificationItem[]) {
  return takeNews({ items, unreadCount: 0 }).map(({ id }) => id);
}

test("only what comes in unread after an organisation's first list is news, and only once", () => {
  expect(news(item("a"), item("b", true))).toEqual([]);
  expect(news(item("c"), item("d", true), item("a"), item("b"))).toEqual(["c"]);
  expect(news(item("d"), item("c"))).toEqual(["d"]);
  takeNews(undefined);
  expect(news(item("e"))).toEqual([]);
});

/*
 * Lists a person's notifications, marks them as read, and announces new ones over a stream of
 * server-sent events. Everything is limited to the pair of user and organisation on the call, by
 * ownNotifications for stored records and by the same test for live ones. The stream carries just
 * an id, so a client needs the list to see the content.
 */
import { type Base, type Call, refusal } from "../call";
import { eventStream } from "../eventStream";
import { atReset } from "../lifetime";
import { onNotification } from "../notices";
import { pageOf } from "../paging";
import type { Notification } from "../store/inbox";
import { select, store, timeOfChange } from "../store/store";

const KEEP_ALIVE_MS = 15_000;

export function serveNotifications(runtime: Base): void {
  runtime.get("/v1/notifications/stream", (call) => {
    const userId = call.get("user").id;
    const organizationId = call.get("organization").id;
    return eventStream(({ send, end, ended }) => {
      // A line that begins with a colon is a comment in an event stream: it keeps the connection
      // busy without raising an event.
      const keepAlive = () => send(": keep-alive\n\n");
      keepAlive();
      const timer = setInterval(keepAlive, KEEP_ALIVE_MS);
      ended.addEventListener("abort", () => clearInterval(timer));
      // atReset(end) runs now, and the function it returns runs once the stream has ended.
      ended.addEventListener("abort", atReset(end));
      onNotification((notification) => {
        if (notification.userId !== userId) return;
        if (notification.organizationId !== organizationId) return;
        send(`event: notification.created\ndata: ${JSON.stringify({ id: notification.id })}\n\n`);
      }, ended);
    });
  });

  runtime.get("/v1/notifications", (call) => {
    const { limit = "15", unreadOnly, cursor } = call.req.query();
    const own = ownNotifications(call);
    // Counted before paging, so unreadCount covers all of the person's notifications, not just the
    // 15 or so on the page.
    const unread = own.filter(({ readAt }) => !readAt);
    const page = pageOf(
      unreadOnly === "true" ? unread : own,
      (notification) => notification.createdAt,
      Number(limit),
      cursor,
    );
    return call.json({
      items: page.rows,
      unreadCount: unread.length,
      nextCursor: page.nextCursor,
    });
  });

  runtime.patch("/v1/notifications/:id/read", (call) => {
    // The search covers the caller's own notifications alone, so another person's id gets a 404.
    const notification = ownNotifications(call).find(({ id }) => id === call.req.param("id"));
    if (!notification) throw refusal(404, "通知不存在");
    // Marking it again keeps the time of the first reading.
    notification.readAt ??= timeOfChange();
    return call.json({});
  });

  runtime.patch("/v1/notifications", (call) => {
    for (const notification of ownNotifications(call)) notification.readAt ??= timeOfChange();
    return call.json({});
  });
}

function ownNotifications(call: Call): Notification[] {
  return select(
    store.notification,
    ({ userId, organizationId }) =>
      userId === call.get("user").id && organizationId === call.get("organization").id,
  );
}

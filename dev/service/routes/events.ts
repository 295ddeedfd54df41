import { type Base, bodyOf, type Call, recordOf, refusal, requireEditor } from "../call";
import { exportEvent } from "../export/exportEvent";
import { pageOf } from "../paging";
import { markRead } from "../readMarks";
import { eventDetail, feedRow } from "../replies/events";
import type { TimelineEvent } from "../store/events";
import { select, store, timeOfChange } from "../store/store";
import { addressOf, attachmentReply, keepUpload } from "../uploads";

interface FeedQuery {
  cursor: string;
  limit: number;
  filters: { unreadOnly?: boolean };
}

interface Edit {
  title: string;
  summary: string | null;
  body: string;
  editSummary: string;
  kind: string;
}

export function serveEvents(runtime: Base, web: Base): void {
  runtime.post("/v1/events/feed-page", async (call) => {
    const { cursor, limit = 20, filters } = await bodyOf<FeedQuery>(call);
    const userId = call.get("user").id;
    const events = select(
      store.event,
      (event) =>
        event.organizationId === call.get("organization").id &&
        event.status !== "ARCHIVED" &&
        (event.status !== "DRAFT" || event.createdById === userId),
    ).filter((event) => !filters?.unreadOnly || feedRow(event, userId).isUnread);
    const page = pageOf(events, (event) => event.lastActivityAt, limit, cursor);
    return call.json({
      events: page.rows.map((event) => feedRow(event, userId)),
      nextCursor: page.nextCursor,
    });
  });

  runtime.get("/v1/events/by-id/:id", (call) =>
    call.json({ event: eventDetail(eventOf(call), call.get("user").id) }),
  );

  runtime.get("/v1/events/by-slug/:slug", (call) => {
    const [event] = select(
      store.event,
      ({ slug, organizationId }) =>
        slug === call.req.param("slug") && organizationId === call.get("organization").id,
    );
    if (!event) throw refusal(404, "动态不存在");
    return call.json({ event: eventDetail(event, call.get("user").id) });
  });

  runtime.post("/v1/events/by-id/:id/read", (call) => {
    markRead(eventOf(call).id, call.get("user").id);
    return call.json({});
  });

  web.get("/api/events/search", (call) => {
    const { q = "", excludeId } = call.req.query();
    const wanted = q.toLowerCase();
    const events = select(
      store.event,
      ({ id, title, slug, organizationId }) =>
        organizationId === call.get("organization").id &&
        id !== excludeId &&
        `${title}\n${slug}`.toLowerCase().includes(wanted),
    );
    return call.json({
      events: events.slice(0, 20).map(({ id, title, slug }) => ({ id, title, slug })),
    });
  });

  web.on(["PATCH", "PUT"], "/api/events/:id/content", async (call) => {
    const event = eventOf(call);
    requireEditor(call);
    applyEdit(event, await bodyOf<Edit>(call));
    return call.json({});
  });

  web.delete("/api/events/:id", (call) => {
    const event = eventOf(call);
    requireEditor(call);
    deleteEvent(event.id);
    return call.json({});
  });

  web.get("/api/events/:id/export", (call) => exportEvent(eventOf(call), call.req.query("format")));

  web.post("/api/events/:id/images", async (call) => {
    eventOf(call);
    const file = await keepUpload(call, "chatAttachment", "images");
    return call.json({ image: { url: addressOf(file) } });
  });

  web.post("/api/events/:id/attachments", async (call) => {
    eventOf(call);
    const file = await keepUpload(call, "chatAttachment", "imagesAndTexts");
    return call.json({ attachment: attachmentReply(file) });
  });
}

export function eventOf(call: Call): TimelineEvent {
  return recordOf(call, store.event, call.req.param("id"));
}

/** Only what the edit names is changed. */
function applyEdit(
  event: TimelineEvent,
  { title, summary, body, editSummary, kind }: Partial<Edit>,
) {
  if (title !== undefined && !title.trim()) throw refusal(400, "标题不能为空");
  if (kind === "PROGRESS" && !editSummary?.trim()) throw refusal(400, "请写明进展");
  const now = timeOfChange();
  event.title = title ?? event.title;
  event.summary = summary === undefined ? event.summary : summary;
  event.body = body ?? event.body;
  event.revisionCount += 1;
  event.lastUpdatedAt = now;
  if (kind === "PROGRESS" && editSummary) {
    event.updates.push({ title: editSummary, summary: null, updateDate: now });
    event.lastActivityAt = now;
  }
}

export function deleteEvent(id: string): void {
  store.event.delete(id);
  for (const relation of store.relation.values()) {
    if (relation.parentEventId === id || relation.childEventId === id) {
      store.relation.delete(relation.id);
    }
  }
  for (const comment of store.comment.values()) {
    if (comment.eventId === id) store.comment.delete(comment.id);
  }
  for (const agent of store.agent.values()) {
    agent.boundEvents = agent.boundEvents.filter((binding) => binding.eventId !== id);
  }
}

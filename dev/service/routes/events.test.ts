import { beforeEach, expect, test } from "vitest";
import { clientOf, setSwitches } from "../testClient";

const linyue = clientOf("linyue");
const amelia = clientOf("amelia");

beforeEach(() => setSwitches({ reset: true }));

const feedPage = async (cursor?: string) =>
  (await linyue.runtime("POST /v1/events/feed-page", { cursor, limit: 20 })).body;
const eventOf = async (id: string) =>
  (await linyue.runtime(`GET /v1/events/by-id/${id}`)).body.event;
const idsOf = (events: { id: string }[]) => events.map(({ id }) => id);

test("the feed has two pages, and a new row on top doesn't shift the second", async () => {
  const first = await feedPage();
  await linyue.runtime("POST /v1/events/by-id/evt30/comments", { body: "第三项已经过了" });
  const second = await feedPage(first.nextCursor);
  // The commented event has moved to the top, and so is the one that is missing here.
  expect(second.nextCursor).toBeNull();
  expect(idsOf([...first.events, ...second.events])).toEqual(
    Array.from({ length: 40 }, (_, index) => `evt${String(index + 1).padStart(2, "0")}`).filter(
      (id) => id !== "evt30",
    ),
  );
  expect(idsOf((await feedPage()).events).slice(0, 2)).toEqual(["evt30", "evt01"]);
});

test("an event is unread until it was opened, and again after somebody's comment", async () => {
  expect(await eventOf("evt02")).toMatchObject({ isUnread: true, unreadCommentsCount: 3 });
  await linyue.runtime("POST /v1/events/by-id/evt02/read", { surface: "desktop" });
  expect(await eventOf("evt02")).toMatchObject({ isUnread: false, unreadCommentsCount: 0 });
  await amelia.runtime("POST /v1/events/by-id/evt02/comments", { body: "Looks sharp now." });
  expect(await eventOf("evt02")).toMatchObject({ isUnread: true, unreadCommentsCount: 1 });
});

test("an edit changes only what it names, and viewers can't edit", async () => {
  const edit = (client: typeof linyue, body: object) =>
    client.web("PATCH /api/events/evt06/content", body);
  const before = await eventOf("evt06");
  await edit(linyue, { body: "- [x] 已完成", editSummary: "勾选任务", kind: "SILENT" });
  expect(await eventOf("evt06")).toMatchObject({
    title: before.title,
    body: "- [x] 已完成",
    revisionCount: before.revisionCount + 1,
    lastActivityAt: before.lastActivityAt,
  });
  await edit(linyue, { editSummary: "英文也好了", kind: "PROGRESS" });
  const after = await eventOf("evt06");
  expect(after.updates).toMatchObject([{ title: "英文也好了" }]);
  expect(after.lastActivityAt > before.lastActivityAt).toBe(true);
  expect(await edit(linyue, { title: " " })).toEqual({
    status: 400,
    body: { error: "标题不能为空" },
  });
  expect((await edit(amelia, { title: "Mine" })).status).toBe(403);
});

test("comments: closed discussions, other people's comments, people told", async () => {
  const comment = (client: typeof linyue, event: string, body: object) =>
    client.runtime(`POST /v1/events/by-id/${event}/comments`, body);
  expect((await comment(linyue, "evt27", { body: "还有问题" })).status).toBe(409);

  const { comment: own } = (await comment(linyue, "evt06", { body: "谁来看一下？" })).body;
  const { comment: answer } = (
    await comment(amelia, "evt06", { body: "I will.", parentCommentId: own.id })
  ).body;
  await comment(linyue, "evt06", { body: "多谢", parentCommentId: answer.id });
  const { items, unreadCount } = (await linyue.runtime("GET /v1/notifications")).body;
  expect([items[0].type, items[0].eventId, unreadCount]).toEqual(["REPLY", "evt06", 7]);

  const path = `/v1/events/by-id/evt06/comments/${own.id}`;
  expect((await amelia.runtime(`PATCH ${path}`, { body: "Changed" })).status).toBe(403);
  await linyue.runtime(`DELETE ${path}`);
  expect((await linyue.runtime("GET /v1/events/by-id/evt06/comments")).body.threads).toEqual([]);
});

test("two events can be related once, and no event to itself", async () => {
  const relate = async (child: string, parentEventId: string) =>
    (await linyue.runtime(`POST /v1/events/by-id/${child}/relations`, { parentEventId })).status;
  expect(await relate("evt11", "evt08")).toBe(200);
  expect(await relate("evt08", "evt11")).toBe(409);
  expect(await relate("evt11", "evt11")).toBe(409);
  expect((await eventOf("evt11")).parents).toMatchObject([{ slug: "beta-launch-plan" }]);
});

// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { commentsOf, listEventComments } from "@/renderer/client/events/eventComments";
import { UnknownOutcome } from "@/renderer/client/orders";
import { installTestHost } from "../../../../dev/testing/host";
import { changeComment, followComments } from "./changing";
import { beginChange, changeKey, changeWriting, hasWritings, readWriting } from "./writings";

const host = installTestHost();
vi.spyOn(console, "info").mockImplementation(() => {});

const [eventId, commentId] = ["evt01", "cmt013"];
const key = changeKey(eventId, commentId);
const path = `/v1/events/by-id/${eventId}/comments/${commentId}`;

/** What the comment says at the service. */
const say = (body: string) =>
  host.dev({ patch: { record: "comment", id: commentId, set: { body } } });
const save = () => changeComment(eventId, commentId, []);
const look = async (eventId: string) =>
  followComments(eventId, commentsOf(await listEventComments(eventId)));

beforeEach(async () => {
  await host.signIn("linyue");
  await say("周四");
  beginChange(key, "周四");
});

test("a change that was made without an answer ends, or goes on from there", async () => {
  const lost = { method: "PATCH", path, times: 2, status: 502, done: true };
  changeWriting(key, { text: "周四\n下午" });
  await host.dev({ rules: [lost] });
  await expect(save()).rejects.toThrow(UnknownOutcome);
  changeWriting(key, { text: "周四\n下午\n三点" });
  expect(await look(eventId)).toBe(false);
  await host.dev({ rules: [lost] });
  await expect(save()).rejects.toThrow(UnknownOutcome);
  expect(await look(eventId)).toBe(true);
  expect(hasWritings(eventId)).toBe(false);

  const { threads } = await listEventComments(eventId);
  expect(threads).toContainEqual(expect.objectContaining({ body: "周四\n下午\n三点" }));
});

test("what is written while a change is being saved is still to be saved", async () => {
  await host.dev({ rules: [{ method: "PATCH", path, hold: "change" }] });
  changeWriting(key, { text: "周五" });
  const before = (await host.requests(path)).length;
  const saving = save();
  await expect.poll(async () => (await host.requests(path)).length).toBe(before + 1);
  changeWriting(key, { text: "周五下午" });
  await host.dev({ release: "change" });
  await saving;
  expect(readWriting(key).text).toBe("周五下午");
});

test("what is written into a comment that is gone becomes part of a new one", async () => {
  changeWriting("evt02", { text: "收到" });
  beginChange(changeKey("evt02", "gone"), "原话");
  changeWriting(changeKey("evt02", "gone"), { text: "改过" });
  beginChange(changeKey("evt02", "gone, too"), "没改");
  await look("evt02");
  expect(readWriting("evt02").text).toBe("改过\n收到");
});

test("of two changes without an answer, either may have been made", async () => {
  for (const text of ["周四\n下午", "周四\n下午\n三点"]) {
    changeWriting(key, { text });
    await host.dev({ rules: [{ method: "PATCH", path, times: 2, status: 502 }] });
    await expect(save()).rejects.toThrow(UnknownOutcome);
  }
  await say("周四\n下午");
  changeWriting(key, { text: "周四\n下午\n三点半" });
  expect(await save()).toBe("周四\n下午\n三点半");
});

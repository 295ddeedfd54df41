// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { commentsOf, listEventComments } from "@/renderer/client/events/eventComments";
import { beginMemberScope } from "@/renderer/client/session/memberScope";
import { installTestHost } from "../../../../dev/testing/host";
import { postComment } from "./posting";
import { changeWriting, hasWritings } from "./writings";

const host = installTestHost();
vi.spyOn(console, "info").mockImplementation(() => {});

test("a reply to a comment that is gone is posted as a comment of its own", async () => {
  await host.signIn("linyue");
  changeWriting("evt03", { text: "收到", replyTo: "gone" });
  await postComment("evt03", commentsOf(await listEventComments("evt03")), []);
  const { threads } = await listEventComments("evt03");
  expect(threads.at(-1)?.body).toBe("收到");
});

test("a comment that has arrived after its writer has left does not wait for them", async () => {
  const eventId = "evt02";
  const path = `/v1/events/by-id/${eventId}/comments`;
  await host.signIn("linyue");
  await host.dev({ rules: [{ method: "POST", path, hold: "comment" }] });
  changeWriting(eventId, { text: "收到" });
  const posting = postComment(eventId, [], []).catch(() => {});
  await expect.poll(() => host.requests(path)).toHaveLength(1);
  beginMemberScope(null);
  await host.dev({ release: "comment" });
  await posting;
  await host.signIn("linyue");
  expect(hasWritings(eventId)).toBe(false);
});

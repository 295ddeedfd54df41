// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { chats, readChat } from "@/renderer/client/chats/chatRecords";
import { beginMemberScope } from "@/renderer/client/session/memberScope";
import { installTestHost } from "../../../dev/testing/host";
import { attachFiles, removeFile } from "./draftFiles";
import { moveDraft } from "./drafts";

const host = installTestHost();

const pictures = (...names: string[]) =>
  names.map((name) => new File(["x"], name, { type: "image/png" }));

test("of several files it says which one was refused, and that there were too many", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: "/api/chat/attachments", status: 413, body: "" }] });
  await attachFiles("a", pictures("a.png", "b.png", "c.png", "d.png", "e.png", "f.png"));
  const { files, fileError } = readChat("a");
  expect(files).toHaveLength(4);
  expect(fileError).toBe("每条消息最多 5 个附件\na.png: 附件上传失败");
});

test("a file whose connection breaks goes up again", async () => {
  await host.dev({ rules: [{ path: "/api/chat/attachments", drop: "before" }] });
  await attachFiles("broken", pictures("a.png"));
  expect(readChat("broken")).toMatchObject({ files: [{ fileName: "a.png" }], fileError: null });
});

test("what is added while another file is on its way comes after it", async () => {
  await Promise.all([
    attachFiles("b", pictures("a.png", "b.png")),
    attachFiles("b", pictures("c.png")),
    attachFiles("b", pictures("d.png", "e.png", "f.png")),
  ]);
  const { files, uploads, fileError } = readChat("b");
  expect(files.map(({ fileName }) => fileName).join()).toBe("a.png,b.png,c.png,d.png,e.png");
  expect(uploads).toEqual([]);
  expect(fileError).toBe("每条消息最多 5 个附件");
});

test("a file that is taken away on its way is sent no further, and makes room for others", async () => {
  await host.dev({ rules: [{ path: "/api/chat/attachments", hold: "slow" }] });
  const sending = attachFiles("c", pictures("wrong.png", "b.png"));
  await expect.poll(() => host.requests("/api/chat/attachments")).not.toHaveLength(0);
  const [wrong] = readChat("c").uploads;
  const closed = vi.spyOn(host.api.netStream, "close");
  removeFile("c", wrong?.id ?? "");
  expect(closed).toHaveBeenCalledOnce();
  const others = attachFiles("c", pictures("c.png", "d.png", "e.png", "f.png"));
  await host.dev({ rules: [], release: "slow" });
  await Promise.all([sending, others]);
  const { files, fileError } = readChat("c");
  expect(files.map(({ fileName }) => fileName).join()).toBe("b.png,c.png,d.png,e.png,f.png");
  expect(fileError).toBe(null);
});

test("a file arrives in the chat to which its draft has moved", async () => {
  await host.dev({ rules: [{ path: "/api/chat/attachments", hold: "slow" }] });
  const sending = attachFiles("from", pictures("a.png"));
  moveDraft("from", "to");
  await host.dev({ rules: [], release: "slow" });
  await sending;
  expect(readChat("from").uploads).toEqual([]);
  expect(readChat("to")).toMatchObject({ files: [{ fileName: "a.png" }], uploads: [] });
});

test("whoever leaves in the middle finds out what has not gone up", async () => {
  const before = chats.present();
  await host.dev({ rules: [{ path: "/api/chat/attachments", hold: "slow" }] });
  const sending = attachFiles("d", pictures("a.png", "b.png"));
  beginMemberScope(null);
  await sending;
  expect(before.get().d).toMatchObject({
    files: [],
    uploads: [],
    fileError: "a.png: 离开时未传完，请重新添加\nb.png: 离开时未传完，请重新添加",
  });
});

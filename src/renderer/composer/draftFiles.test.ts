// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { readChat } from "@/renderer/client/chats/chatRecords";
import { installTestHost } from "../../../dev/testing/host";
import { attachFiles } from "./draftFiles";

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

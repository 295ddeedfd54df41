// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { readChat } from "@/renderer/client/chats/chatRecords";
import { installTestHost } from "../../../dev/testing/host";
import { attachFiles } from "./draftFiles";

const host = installTestHost();

test("of several files it says which one was refused, and that there were too many", async () => {
  await host.signIn("linyue");
  await host.dev({ rules: [{ path: "/api/chat/attachments", status: 413, body: "" }] });
  const names = ["a.png", "b.png", "c.png", "d.png", "e.png", "f.png"];
  await attachFiles(
    "a",
    names.map((name) => new File(["x"], name, { type: "image/png" })),
  );
  const { files, fileError } = readChat("a");
  expect(files).toHaveLength(4);
  expect(fileError).toBe("每条消息最多 5 个附件\na.png: 附件上传失败");
});

// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../../dev/testing/host";
import { DesktopHttpError } from "../http";
import {
  resolveDesktopChatAttachmentDisplayUrl,
  uploadDesktopChatAttachment,
  uploadErrorMessage,
} from "./chatAttachments";

const WEB = "http://localhost:3000";
const host = installTestHost();

beforeEach(() => {
  vi.spyOn(console, "info").mockImplementation(() => {});
});

test.each([
  [
    "/api/chat/attachments/abc/file?download=1#x",
    `${WEB}/api/chat/attachments/abc/file?download=1`,
  ],
  ["https://old.example/api/chat/attachments/abc/file", `${WEB}/api/chat/attachments/abc/file`],
  ["https://elsewhere.example/prefix/api/chat/attachments/abc/file", null],
  ["data:image/png;base64,AAAA", null],
  ["files/plan.md", `${WEB}/files/plan.md`],
  [" ", ""],
])("the attachment %o is found at %o", (address, whole) => {
  expect(resolveDesktopChatAttachmentDisplayUrl(address)).toBe(whole ?? address);
});

test("an uploaded file can be drawn and sent at once", async () => {
  await host.signIn("linyue");
  const file = new File(["a,b"], "table.csv", { type: "text/csv" });
  const attachment = await uploadDesktopChatAttachment(file, "ses01");
  expect(attachment).toMatchObject({ fileName: "table.csv", mimeType: "text/csv" });
  expect(attachment.url).toBe(`${WEB}/api/chat/attachments/${attachment.id}/file`);
});

test("a file of gigabytes is refused before anything of it is read", async () => {
  const log = Object.defineProperty(new File([], "all.csv"), "size", { value: 5e9 });
  await expect(uploadDesktopChatAttachment(log, null)).rejects.toThrow("文件过大");
});

test.each([
  [new DesktopHttpError(413, '{"error":"文件太大"}'), "文件太大"],
  [new DesktopHttpError(500, "<html>"), "fallback"],
  [new Error("附件上传失败"), "附件上传失败"],
  [undefined, "fallback"],
])("a failed upload is explained: %o", (error, text) => {
  expect(uploadErrorMessage(error, "fallback")).toBe(text);
});

// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { beforeEach, expect, test, vi } from "vitest";
import { installTestHost } from "../../../dev/testing/host";
import { uploadDroppedFile, uploadPictureFile } from "./bodyFiles";
import { createDocumentEditorExtensions } from "./extensions";
import { holdPlace } from "./heldPlace";
import { createEditorText } from "./text/editorText";

const host = installTestHost();
const event = { eventId: "evt01" };
const document = { documentId: "handbook" };
const file = (name: string, type: string) => new File(["content"], name, { type });
const picture = file("shot.png", "image/png");
const note = file("notes [1].md", "");

beforeEach(async () => {
  vi.spyOn(console, "info").mockImplementation(() => {});
  await host.dev({ reset: true });
  await host.signIn("linyue");
});

test.each([event, document])("the service keeps the files of %o", async (owner) => {
  const src = expect.stringMatching(/^\/api\/.+\/file$/);
  expect(await uploadDroppedFile(owner, picture, "zh")).toMatchObject({ attrs: { src } });
  expect(await uploadDroppedFile(owner, note, "zh")).toMatchObject({
    type: "paragraph",
    content: [{ text: note.name, marks: [{ type: "link", attrs: { href: src } }] }],
  });
});

test("an attachment that turns out to be a picture is shown, with its name in place of words", async () => {
  const attachment = { url: "/api/x/file", fileName: "plan.v2.png", mimeType: "IMAGE/png" };
  const path = "/api/events/evt01/attachments";
  await host.dev({ rules: [{ path, status: 200, body: { attachment } }] });
  expect(await uploadDroppedFile(event, note, "zh")).toEqual({
    type: "image",
    attrs: { src: "/api/x/file", alt: "plan.v2" },
  });
});

const tooLarge = { error: "文件过大，最多 5MB" };

test.each([
  [event, picture, 413, tooLarge, "File too large"],
  [document, picture, 413, "<html>", /^Upload rejected/],
  [document, picture, 500, "", "Image upload failed"],
  [event, note, 413, tooLarge, "File too large"],
  [event, note, 500, "", "Image upload failed"],
  [document, note, 413, tooLarge, tooLarge.error],
  [document, note, 500, "", "附件上传失败"],
])(
  "for %o, a refusal of %o with %i and %j has a text of its own",
  async (owner, dropped, status, body, message) => {
    const [path] = "eventId" in owner ? ["/api/events/evt01"] : ["/api/documents/handbook"];
    const kind = dropped === picture ? "images" : "attachments";
    await host.dev({ rules: [{ path: `${path}/${kind}`, status, body }] });
    await expect(uploadDroppedFile(owner, dropped, "en")).rejects.toThrow(message);
  },
);

test.each([
  [file("a.pdf", "application/pdf"), /^Unsupported file type/],
  [new File([], "empty.png", { type: "image/png" }), "File is empty"],
])("%o is not sent at all", async (dropped, message) => {
  await expect(uploadDroppedFile(event, dropped, "en")).rejects.toThrow(message);
  expect(await host.requests("/api/events/evt01")).toEqual([]);
});

test("a pasted picture of another kind is refused with the reason", async () => {
  const pasted = uploadPictureFile(event, file("a.svg", "image/svg+xml"), "en");
  await expect(pasted).rejects.toThrow("Unsupported image type");
});

test("what arrives late stands where it was asked for and replaces nothing written since", () => {
  const editor = new Editor({
    element: null,
    extensions: createDocumentEditorExtensions(),
    content: "<p>one two three</p>",
  });
  const pictureOf = (src: string) => ({ type: "image", attrs: { src } });
  const [first, second] = [5, 5].map((from) => holdPlace(editor, { from, to: 8 }));
  editor.commands.insertContentAt(1, "zero ");
  first?.insert(pictureOf("/a.png"));
  second?.insert(pictureOf("/b.png"));
  editor.commands.insertContentAt(1, "| ");
  first?.insert(pictureOf("/c.png"));
  const pictures = "![](/a.png)\n\n![](/b.png)\n\n![](/c.png)";
  expect(createEditorText(editor.schema).write(editor.state.doc)).toBe(
    `\\| zero one\n\n${pictures}\n\nthree`,
  );
  editor.destroy();
});

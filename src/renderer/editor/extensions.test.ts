// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { expect, onTestFinished, test } from "vitest";
import { createDocumentEditorExtensions } from "./extensions";

function openEditor(content = "") {
  const extensions = createDocumentEditorExtensions({ enableBilibili: true });
  const editor = new Editor({ extensions, content });
  onTestFinished(() => editor.destroy());
  return editor;
}

test.each([
  ["https://x.cn/中文", true],
  ["ann@x.cn", true],
  ["https://x.cn/a。后文", false],
  ["邮箱：ann@x.cn", false],
  ["README.md", false],
])("%j becomes a link once a blank follows it: %s", (word, isLink) => {
  const editor = openEditor();
  editor.commands.insertContent(word);
  editor.commands.insertContent(" ");
  expect(editor.getHTML().includes("<a ")).toBe(isLink);
});

test("an undo brings back the words, and no links that they were not", () => {
  const html = "<p>https://x.cn</p><p>b</p>";
  const editor = openEditor(html);
  editor.chain().selectAll().deleteSelection().run();
  expect(editor.getText().trim()).toBe("");
  editor.commands.undo();
  expect(editor.getHTML()).toBe(html);
});

test("what is typed behind a link is no part of it", () => {
  const editor = openEditor('<p><a href="https://x.cn">a</a></p>');
  editor.commands.setTextSelection(2);
  editor.view.dispatch(editor.state.tr.insertText("b"));
  expect(editor.getText()).toBe("ab");
  expect(editor.getHTML()).toContain(">a</a>b");
});

test.each([
  ["这是**重点**", "<p>这是<strong>重点</strong></p>"],
  ["v2**新**", "<p>v2<strong>新</strong></p>"],
  ["改成~~十~~", "<p>改成<s>十</s></p>"],
])("%j is shown as it is meant once it is typed", async (typed, html) => {
  const editor = openEditor();
  editor.commands.insertContent(typed, { applyInputRules: true });
  await expect.poll(() => editor.getHTML()).toBe(html);
});

test("a video parts the quote in which it is set", () => {
  const editor = openEditor("<blockquote><p>ab</p></blockquote>");
  editor.commands.setTextSelection(3);
  editor.commands.insertBilibiliEmbed({ bvid: "BV1xx411c7mD" });
  expect(editor.state.doc.children.map(({ type }) => type.name).slice(0, 3)).toEqual([
    "blockquote",
    "bilibiliEmbed",
    "blockquote",
  ]);
});

test("an item that goes on with the one above it leaves the others in their list", () => {
  const html = "<ol><li><p>a</p></li><li><p>b</p></li><li><p>c</p></li></ol>";
  const editor = openEditor(html);
  editor.commands.setTextSelection(8);
  const press = new KeyboardEvent("keydown", { key: "Backspace" });
  for (let times = 0; times < 2; times++) {
    editor.view.someProp("handleKeyDown", (handle) => handle(editor.view, press));
  }
  expect(editor.getHTML()).toContain("<ol><li><p>ab</p></li><li><p>c</p></li></ol>");
  editor.commands.undo();
  expect(editor.getHTML()).toContain(html);
});

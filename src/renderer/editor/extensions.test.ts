// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { expect, test } from "vitest";
import { createDocumentEditorExtensions } from "./extensions";

test.each([
  ["https://x.cn/中文", true],
  ["ann@x.cn", true],
  ["https://x.cn/a。后文", false],
  ["邮箱：ann@x.cn", false],
  ["README.md", false],
])("%j becomes a link once a blank follows it: %s", (word, isLink) => {
  const editor = new Editor({ extensions: createDocumentEditorExtensions() });
  editor.commands.insertContent(word);
  editor.commands.insertContent(" ");
  expect(editor.getHTML().includes("<a ")).toBe(isLink);
});

test("what is typed behind a link is no part of it", () => {
  const extensions = createDocumentEditorExtensions();
  const editor = new Editor({ extensions, content: '<p><a href="https://x.cn">a</a></p>' });
  editor.commands.setTextSelection(2);
  editor.view.dispatch(editor.state.tr.insertText("b"));
  expect(editor.getText()).toBe("ab");
  expect(editor.getHTML()).toContain(">a</a>b");
});

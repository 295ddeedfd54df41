// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { expect, test } from "vitest";
import { createDocumentEditorExtensions } from "./extensions";
import { openDocument } from "./openDocument";
import { createEditorText } from "./text/editorText";

const openedEditor = () =>
  new Editor({
    element: document.createElement("div"),
    extensions: createDocumentEditorExtensions(),
  });

const lines = (mark: string, ...words: string[]) => words.map((word) => mark + word).join("\n");
const table = (...rows: string[]) =>
  ["| 表 |", "| --- |", ...rows.map((row) => `| ${row} |`)].join("\n");

test.each([
  ["paragraphs above", "甲\n\n乙在读\n\n丙", "新\n\n甲\n\n又新\n\n乙在读\n\n丙改了"],
  [
    "words behind, in the same line",
    "甲\n\n乙在读的这一段话比较长",
    "新\n\n甲\n\n乙在读的这一段话比较长，陈默补充",
  ],
  ["words before, in a short line", "甲\n\n乙在读", "甲\n\n新：乙在读"],
  [
    "items above, and a paragraph",
    lines("- ", "甲", "乙在读", "丙"),
    `新\n\n${lines("- ", "新", "又新", "甲", "乙在读")}`,
  ],
  ["tasks", lines("- [ ] ", "甲", "乙在读"), lines("- [ ] ", "新", "甲", "乙在读", "丙")],
  ["a list within a list", "- 甲\n  - 子\n  - 乙在读", "- 新\n- 甲\n  - 新子\n  - 子\n  - 乙在读"],
  ["rows", table("甲", "乙在读"), table("新", "甲", "乙在读", "丙")],
  ["less", "甲\n\n甲\n\n> 乙在读", "> 乙在读"],
])("%s: the cursor and what is read keep their place", (_what, before, after) => {
  const editor = openedEditor();
  const text = createEditorText(editor.schema);
  openDocument(editor, text.read(before));
  expect(editor.state.selection.from).toBeLessThan(6);

  const placeOf = (words: string) => {
    let place = 0;
    editor.state.doc.descendants((node, at) => {
      if (node.isText && node.text?.includes(words)) place = at + node.text.indexOf(words);
    });
    return place;
  };
  const elementAt = (place: number) =>
    editor.view.domAtPos(place).node.parentElement?.closest("p, li, td");
  editor.commands.setTextSelection(placeOf("乙在读") + 1);
  const read = elementAt(placeOf("乙在读") + 1);

  openDocument(editor, text.read(after));
  expect(text.write(editor.state.doc)).toBe(after);
  expect(editor.state.selection.from).toBe(placeOf("乙在读") + 1);
  expect(elementAt(placeOf("乙在读") + 1)).toBe(read);
  editor.destroy();
});

test("whoever begins to type below a picture alone keeps it", () => {
  const editor = openedEditor();
  const text = createEditorText(editor.schema);
  openDocument(editor, text.read("![图](/api/x.png)"));
  editor.view.dispatch(editor.state.tr.insertText("字"));
  expect(text.write(editor.state.doc)).toBe("![图](/api/x.png)\n\n字");
  editor.destroy();
});

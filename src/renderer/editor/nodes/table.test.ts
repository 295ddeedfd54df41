// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { expect, onTestFinished, test } from "vitest";
import { createDocumentEditorExtensions } from "../extensions";
import { tools } from "../tools";

function type({ view }: Editor, letters: string) {
  for (const letter of letters) {
    const { from } = view.state.selection;
    const insert = () => view.state.tr.insertText(letter);
    const isTaken = view.someProp("handleTextInput", (take) =>
      take(view, from, from, letter, insert),
    );
    if (!isTaken) view.dispatch(insert());
  }
}

test.each<[string, (editor: Editor) => unknown, string]>([
  ["a pasted list", ({ view }) => view.pasteHTML("<ul><li>b</li><li>c</li></ul>"), "abcde"],
  ["pasted code", ({ view }) => view.pasteHTML("<pre>b\n\nc</pre>"), "abcde"],
  ["another table", tools.table.press, "ade"],
  ["three dashes", (editor) => type(editor, "---"), "a---de"],
])("%s in an empty cell leaves the table whole", (_, act, text) => {
  const editor = new Editor({
    element: document.createElement("div"),
    extensions: createDocumentEditorExtensions(),
    content: "<table><tr><td>a</td><td></td></tr><tr><td>d</td><td>e</td></tr></table>",
  });
  onTestFinished(() => editor.destroy());
  editor.commands.setTextSelection(9);
  act(editor);
  expect(editor.state.doc.firstChild?.textContent).toBe(text);
});

test("a selection from above a table goes on below it", () => {
  const editor = new Editor({
    extensions: createDocumentEditorExtensions(),
    content: "<p>a</p><table><tr><td>b</td></tr></table><p>c</p>",
  });
  onTestFinished(() => editor.destroy());
  editor.commands.setTextSelection({ from: 1, to: 8 });
  const press = new KeyboardEvent("keydown", { key: "ArrowDown", shiftKey: true });
  editor.view.someProp("handleKeyDown", (take) => take(editor.view, press));
  expect(editor.state.selection.content().content.childCount).toBe(3);
});

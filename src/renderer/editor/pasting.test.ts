// @vitest-environment happy-dom
import { Editor } from "@tiptap/core";
import { expect, onTestFinished, test } from "vitest";
import { createDocumentEditorExtensions } from "./extensions";
import { readPastedText } from "./pasting";
import { createEditorText } from "./text/editorText";

const id = "BV1xx411c7mD";
const python = "# comment\ndef f(a):\n    return a";

test.each([
  ["# Title\ntext", "", "markdown"],
  ["#tag", "", "asCopied"],
  ["3) third", "", "markdown"],
  ["words\n   > quote", "", "markdown"],
  ["|a | b", "", "markdown"],
  ["a - [x] done", "", "markdown"],
  ["words | --- | more", "", "markdown"],
  ["see [a](http://x.cn)", "", "markdown"],
  ["calls[i](x, **more)", "", "asCopied"],
  ["let a = 1;", "<!-- --><pre>let a = 1;</pre>", "markdown"],
  ["let a = 1;", "<pre>let a = 1;</pre><ul><li>x</li></ul>", "asCopied"],
  [`bold ${id}`, `<b>bold</b> ${id}`, "asCopied"],
  [`words ${id} words`, "<span>words</span>", "video"],
  ["# comment", '<pre data-pm-slice="1 1 []"># comment</pre>', "asCopied"],
  ["  ", "", "asCopied"],
  ["1.\tfirst", "<p style='mso-list:l0 level1'>first</p>", "asCopied"],
  ["id\tname\n1\tAnn", "", "table"],
  [python, "", "code"],
  [python, "<pre><span># comment</span><br>…</pre>", "code"],
  ["- item\n  that goes on\n\n```\n{\n  a\n}\n```", "", "markdown"],
])("%j with %j is pasted as %s", (plain, html, kind) =>
  expect(readPastedText(plain, html).kind).toBe(kind),
);

test("the lines of a notice stay lines, also around its lists and in its quotes", () => {
  const notice = "地点：三楼\n参会：\n- 陈默\n  （远程）\n- 苏晴\n请准时\n+86 138\n> 收到\n> 好的";
  expect(readPastedText(notice, "")).toEqual({
    kind: "markdown",
    text: "地点：三楼\n\n参会：\n- 陈默\n  （远程）\n- 苏晴\n\n请准时\n\n+86 138\n>\n> 收到\n>\n> 好的",
  });
});

test("the lines of a mail that were wrapped are one again", () => {
  const lines = [
    "the release of version 2.8 is planned for next week; please finish",
    "your open tasks until Friday, and tell Tom what is late.",
  ];
  const mail = (between: string) => `Dear all,\n\n${lines.join(between)}\n\nBest\nLin`;
  expect(readPastedText(mail("\n"), "").text).toBe(mail(" "));
});

test.each([
  [python, "python", "code"],
  ["a * b * c", "python", "words"],
  ["**bold** text", "markdown", "markdown"],
  ["one\ntwo", "plaintext", "words"],
])("%j, which an editor has as %s, is pasted as %s", (plain, language, kind) =>
  expect(readPastedText(plain, "<div style='white-space: pre;'>…</div>", language).kind).toBe(kind),
);

const formula =
  '<math><semantics><msup><mi>c</mi><mn>2</mn></msup></semantics></math><span aria-hidden="true">c2</span>';
const item = (level: number, sign: string, words: string) =>
  `<p style="mso-list:l0 level${level} lfo1"><span style="mso-list:Ignore">${sign}&nbsp;</span>${words}</p>`;

test.each([
  [
    "merged cells",
    "<table><tr><td rowspan=2>a</td><td>b</td></tr><tr><td>c</td></tr><tr><td colspan=2>d</td></tr></table>",
    "| a | b |\n| --- | --- |\n| | c |\n| d | |",
  ],
  ["a single cell", "<table><tr><td>a</td></tr></table>", "a"],
  [
    "blocks in cells",
    "<table><tr><th>a</th><th>b</th></tr><tr><td><ol>\n<li>c</li>\n<li>d</li></ol></td><td><pre>e\nf</pre></td></tr></table>",
    "| a | b |\n| --- | --- |\n| 1. c<br>2. d | `e`<br>`f` |",
  ],
  [
    "lists of Word",
    item(1, "1.", "a") + item(2, "o", "b") + item(1, "2.", "c"),
    "1. a\n   - b\n2. c",
  ],
  ["lists of Google", "<ul><li><p>a</p></li><ul><li>b</li></ul><li>c</li></ul>", "- a\n  - b\n- c"],
  [
    "numbered tasks",
    "<ol><li><input type=checkbox checked>a</li><li><label><input type=checkbox></label> b</li></ol>",
    "1. [x] a\n2. [ ] b",
  ],
  [
    "tasks of an answer",
    '<ul><li class="task-list-item"><span role="img" aria-label="✓"></span> a</li><li class="task-list-item"><span role="img" aria-label="☐"></span> b</li></ul>',
    "- [x] a\n- [ ] b",
  ],
  [
    "formulas",
    `<p>a <span class="katex">${formula}</span> <span data-tex="x_1">x1</span></p><span data-tex="y" data-displayed>y</span>`,
    "a $c^{2}$ $x_1$\n\n$$\ny\n$$",
  ],
  [
    "styles for elements",
    '<b style="font-weight:normal"><p><span style="font-weight:700">a</span>b</p></b><h2><b>c</b></h2>',
    "**a**b\n\n## c",
  ],
  ["code", '<pre data-code="js"><code>a {</code><code>  b</code></pre>', "```js\na {\n  b\n```"],
  ["a note", '<p>a<sup><a href="#fn-1">1</a></sup></p>', "a[^1]"],
  [
    "lists of single items, with boxes as words",
    '<ol start="1"><li>a</li></ol><ol start="2"><li>b</li></ol><ul><li>[x] c</li></ul>',
    "1. a\n2. b\n\n- [x] c",
  ],
  [
    "code with its tools",
    '<pre><div>js<button>Copy</button></div><code class="language-js"><div>a<br></div><div>b</div></code></pre>',
    "```js\na\nb\n```",
  ],
  ["what stands higher or lower", "m<sup>2</sup> a<sub>n</sub>", "m² a<sub>n</sub>"],
  [
    "notes of an answer",
    '<p>a<sup><a href="file:///x.html#note-1">1</a></sup></p><div id="note-1"><sup>1</sup><p>b</p></div>',
    "a[^1]\n\n[^1]: b",
  ],
  ["other links", '<p><a href="user:ann">a</a></p>', "[a](user:ann)"],
])("%s from another program", (_, html, markdown) => {
  const editor = new Editor({
    element: document.createElement("div"),
    extensions: createDocumentEditorExtensions(),
  });
  onTestFinished(() => editor.destroy());
  editor.view.pasteHTML(html);
  expect(createEditorText(editor.schema).write(editor.state.doc)).toBe(markdown);
});

test("items take the place of an empty one", () => {
  const editor = new Editor({
    element: document.createElement("div"),
    extensions: createDocumentEditorExtensions(),
    content: "<ul><li>a</li><li></li></ul>",
  });
  onTestFinished(() => editor.destroy());
  editor.commands.setTextSelection(7);
  const clipboardData = { getData: (type: string) => (type === "text/plain" ? "- b\n- c" : "") };
  editor.view.pasteText("", { clipboardData } as unknown as ClipboardEvent);
  expect(createEditorText(editor.schema).write(editor.state.doc)).toBe("- a\n- b\n- c");
});

// @vitest-environment happy-dom
import { getSchema } from "@tiptap/core";
import { DOMParser, DOMSerializer, type Node, type NodeType } from "@tiptap/pm/model";
import { Transform } from "@tiptap/pm/transform";
import { describe, expect, test } from "vitest";
import { sampleDocuments } from "../../../../dev/service/sample/documents";
import { sampleEvents } from "../../../../dev/service/sample/events";
import { createDocumentEditorExtensions } from "../extensions";
import { asEditorText, createEditorText } from "./editorText";
import { readBlocks } from "./readBlocks";

const nasty = {
  "nested lists":
    "* a\n* b\n\n    more of b\n\n  1) x\n  2) y\n\n\n- [ ] t\n  - [x] u\n- no task\n-\n- > quote\n\n1. [ ] numbered\n",
  tables:
    "Above\n\n| a | b |\n|:--|--:|\n| 1 \\| x | `a \\| b` |\n| ![p](/a.png) | x<br>y |\n\na|b\n-|-\n1|2\n# Directly below",
  formulas:
    "$a_b$, $\\{x\\}$, $a*b*c$ and $$x_1$$ from $5 to $10\n\n$$\na_b \\\\\n\\alpha_{c}\n$$\n\nwith $$\nx^2\n$$\n\nlast",
  HTML: "<details>\n<summary>More</summary>\n\nHidden **text**\n\n</details>\n\n<!-- note -->\n\nH<sub>2</sub>O <!-- x --> R&D &copy; 3 < 4",
  "deep headings": "#### Four\ntext\n###### Six\n- item\n\nSetext\n===\nB\n---\n***\n",
  code: '```js title="x"\na \\*\\*b\\*\\* $c$\n```\n~~~~\n```\n~~~~\n\n    indented\n\n`\\*\\*x\\*\\*` **粗体：**后文 10~20，30~40\n\n\\*\\*粗\\*\\*',
  "lines and links":
    "Soft\nbreak,  \nhard\\\nbreak http://c.d/x_y_z [a][1]\n[1]: http://x.y\n\n[![a](/a.png)](http://x.y) text[^1] [`code`](/e)\n\n[](#top)\n\n[^1]: A note\n\n- item[^2]\n\n  [^2]: A second note\n\n1\\. no list\n\\# no heading\n",
  videos:
    'Text\n@[A & "b"](bilibili:BV1xx411c7mD)  \n@[m](bilibili:BV1xx411c7mD)\nafter\n\n```\n@[l](bilibili:BV1xx411c7mD)\n```',
  "words in brackets":
    "List<String> 和 <name>\n\n见 [官网][a]、[b] 与 ![图][a]\n\n[a]: https://x.cn/A_(b)\n[b]: /b/c/d/e\n[c]: /unused\n\n| a | b |\n|---|---|\n| `x || y` | $|z|$ |",
  "wrapped Chinese":
    "> 本项目是桌面端的部署脚本，负责把构建好的安装包上传到内部的\n> 镜像站，并且在灰度发布的过程中逐步调整比例。脚本本身不保存\n> 任何密钥。\n",
  "Chinese lines": "即\n$x$ 与\n[^1]\n\n1、收入增长\n2、**成本**\n下降  \n- 一\n  二\n\n> 三\n> 四",
  "an appendix": "Text\n\n\n<!-- meta -->\r\nfor **agents**\n  1. a\n  2. b\n",
  "Windows line ends": "A\r\n\r\n- b\r\n- c\r\n\r\n  1. d\r\n  2. e\r\n",
  "line ends of old programs": "A\r# B\r\rC\r",
  "blank lines": "\n\n  a\n\n\n\n&nbsp;\n \n",
  blanks: " \n\n",
  "an indented text": "  - 甲\n  - 乙\n    ```\n    a\n    ```\n\n  1. 丙\n\n  1) 丁\n\n  后文\n",
  "a target above a heading": "见 [a]\n\n[a]: https://x.cn/a\n标题\n---\n",
  "an address in a heading": "一\n\n二\n\n## 官网：www.x.cn\n\n三",
  "wide blanks": "\u3000\n一\n\n\u3000\n二\n\n\u00a0\n三",
  "a video between empty lines":
    "\n@[m](bilibili:BV1xx411c7mD)\n\n一\n\n@[m](bilibili:BV1xx411c7mD)\n ",
  "code at both ends": "```js\na\n```\n\n@[m](bilibili:BV1xx411c7mD)\n\n```\nb\n```\n\n\n",
};

const samples = [...(sampleDocuments(0).document ?? []), ...(sampleEvents(0).event ?? [])];
const bodies = Object.entries({
  ...nasty,
  ...Object.fromEntries(samples.map(({ slug, body }) => [String(slug), String(body)])),
});

describe.each([true, false])("with videos: %s", (enableBilibili) => {
  const schema = getSchema(createDocumentEditorExtensions({ enableBilibili }));
  const open = (value: string) => {
    const text = createEditorText(schema);
    return { text, doc: text.read(value) };
  };

  test.each(bodies)("a copy of %s is the same", (_, value) => {
    const { doc } = open(value);
    const copied = document.createElement("div");
    copied.append(DOMSerializer.fromSchema(schema).serializeFragment(doc.content));
    const pasted = DOMParser.fromSchema(schema).parse(copied, { preserveWhitespace: true });
    expect(pasted.toString()).toBe(doc.toString());
  });

  test.each(bodies)("an edit of %s changes what it touches and nothing else", (_, value) => {
    const { text, doc } = open(value);
    doc.check();
    const untouched = asEditorText(value);
    expect(text.write(doc)).toBe(untouched);

    // Items and rows, too, stand as they were written beside one that is edited.
    const sources = readBlocks(untouched, enableBilibili).flatMap(
      ({ source, parts }) => parts ?? [source],
    );
    const places: number[] = [];
    doc.descendants((block, place) => {
      const hasParts = /List$|^table$/.test(block.type.name);
      if (!hasParts) places.push(place);
      return hasParts;
    });
    places.forEach((place, index) => {
      let inside = 0;
      doc.nodeAt(place)?.descendants((node, at) => {
        // With a letter more a tag would be another one.
        if (node.text && !/^<\/?\w+>$/.test(node.text))
          inside = place + 1 + at + Math.ceil(node.text.length / 2);
      });
      if (!inside) return;
      const edit = new Transform(doc).insert(inside, schema.text("Q", doc.resolve(inside).marks()));
      const written = text.write(edit.doc);

      const before = sources.slice(0, index).join("");
      expect(written.startsWith(before)).toBe(true);
      const after = untouched.slice(before.length + (sources[index] ?? "").trimEnd().length);
      expect(written.endsWith(after)).toBe(true);
      expect(open(written).doc.toString()).toBe(edit.doc.toString());

      // Taken back by hand, it is as if nothing had happened.
      expect(text.write(edit.delete(inside, inside + 1).doc)).toBe(untouched);
    });
  });
});

test("a paragraph of thousands of lines can be changed, and hundreds of videos be opened", () => {
  const schema = getSchema(createDocumentEditorExtensions({ enableBilibili: true }));
  const { read, write } = createEditorText(schema);
  const videos = "@[m](bilibili:BV1xx411c7mD)\n".repeat(1000);
  const doc = read(`${"a\\\n".repeat(4000)}b\n\n${videos}`);
  expect(doc.childCount).toBe(1001);
  const edit = new Transform(doc).insert(1, schema.text("Q"));
  expect(write(edit.doc)).toBe(`Q${"a\\\n".repeat(4000)}b\n\n${videos}`);
});

test("lines stay as they are shown when an edit takes the Chinese away or brings some", () => {
  const schema = getSchema(createDocumentEditorExtensions());
  const { read, write } = createEditorText(schema);
  const parted = new Transform(read("联系人：\nTom Smith\n+86 138\n")).split(5);
  expect(write(parted.doc)).toBe("联系人：\n\nTom Smith\\\n+86 138\n");
  const joined = new Transform(read("one\ntwo")).insert(1, schema.text("三 "));
  expect(write(joined.doc)).toBe("三 one two");
});

const wrapped =
  "本项目是桌面端的部署脚本，负责把构建好的安装包上传到内部的\n镜像站，并且在灰度发布的过程中逐步调整比例。脚本本身不保存\n任何密钥。";

test.each<[string, string, (edit: Transform) => Transform, string]>([
  [
    "an item without words below a line",
    "一\n- 二\n- 三",
    (edit) => edit.delete(6, 7),
    "一\n\n-\n- 三",
  ],
  [
    "a list right below a line",
    "一\n1. 二\n2. 三",
    (edit) => edit.insert(1, edit.doc.type.schema.text("Q")),
    "Q一\n1. 二\n2. 三",
  ],
  [
    "a table right below a line",
    "一\n| 二 |\n|----|\n| 三 |",
    (edit) => edit.insert(1, edit.doc.type.schema.text("Q")),
    "Q一\n| 二 |\n|----|\n| 三 |",
  ],
  [
    "words above an underlined heading",
    "# 一\n二\n---",
    (edit) => edit.setBlockType(1, 1, edit.doc.type.schema.nodes.paragraph as NodeType),
    "一\n\n二\n---",
  ],
  [
    "indented code that comes to stand below a list",
    "- 一\n\n二\n\n    三",
    (edit) => edit.delete(7, 10),
    "- 一\n\n```\n三\n```",
  ],
  [
    "indented code that comes to stand below a note",
    "[^1]: 一\n\n二\n\n    三",
    (edit) => edit.delete(edit.doc.child(0).nodeSize, edit.doc.child(0).nodeSize + 3),
    "[^1]: 一\n\n```\n三\n```",
  ],
  [
    "an indented list that comes to stand below another one",
    "一\n\n  + _二_\n+   三\n    + 四",
    (edit) =>
      edit.replaceWith(
        0,
        3,
        edit.doc.type.schema.nodeFromJSON(block("bulletList", block("listItem", paragraph("a")))),
      ),
    "- a\n\n+ *二*\n+   三\n    + 四",
  ],
  [
    "an indented list that gets numbers",
    "  - 一\n  - 二",
    (edit) => edit.setNodeMarkup(0, edit.doc.type.schema.nodes.orderedList),
    "1. 一\n2. 二",
  ],
  [
    "rows with fewer or more cells than their head",
    "| 一 | 二 |\n|--|--|\n| 三 |\n| 四 | 五 | |",
    (edit) => edit.delete(4, 5),
    "| | 二 |\n| --- | --- |\n| 三 |\n| 四 | 五 | |",
  ],
  [
    "wrapped lines that a link makes longer",
    wrapped,
    (edit) => edit.addMark(1, 4, edit.doc.type.schema.mark("link", { href: "https://x.cn/a" })),
    `[本项目](https://x.cn/a)${wrapped.slice(3).replaceAll("\n", "")}`,
  ],
  [
    "what an item holds, and the numbers below an added one",
    "1.  _一_\n2.  _二_\n\n    三\n3.  _四_",
    (edit) => edit.split(4, 2),
    "1.  _一_\n2.\n3.  _二_\n\n    三\n4.  _四_",
  ],
  [
    "a row of wide blanks beside another one",
    "|  一  |\n|:----:|\n|  二  |\n\u3000\n|  _三_  |",
    (edit) => edit.insert(4, edit.doc.type.schema.text("Q")),
    "| Q一 |\n| :---: |\n|  二  |\n\u3000\n|  _三_  |",
  ],
  [
    "a table in place of a list with empty lines",
    "- a\n\n- b",
    (edit) =>
      edit.replaceWith(0, edit.doc.content.size, [
        edit.doc.type.schema.nodeFromJSON(
          block(
            "table",
            ...["c", "d"].map((w) => block("tableRow", block("tableCell", paragraph(w)))),
          ),
        ),
      ]),
    "| c |\n| --- |\n| d |",
  ],
  [
    "a list in place of a line",
    "***",
    (edit) => edit.replaceWith(0, 1, edit.doc.type.schema.nodeFromJSON(numbers(1, 1))),
    "1. a",
  ],
  [
    "a heading below an added one",
    "# 一",
    (edit) => edit.insert(0, edit.doc.child(0).copy()),
    "#\n\n# 一",
  ],
  [
    "numbers that begin anew",
    "1) 一\n\n二\n\n1) 三",
    (edit) => edit.delete(7, 10),
    "1) 一\n\n1. 三",
  ],
  [
    "a block that was taken away and is back elsewhere",
    "_a_\n\nb",
    (edit) =>
      edit.insert(6, edit.doc.child(0).type.create(null, edit.doc.child(0).content)).delete(0, 3),
    "b\n\n_a_",
  ],
])("%s stays what it is", (_, value, change, written) => {
  const schema = getSchema(createDocumentEditorExtensions());
  const { read, write } = createEditorText(schema);
  expect(write(change(new Transform(read(value))).doc)).toBe(written);
});

test("a block that an undo brings back is written as it was read, also while others stand there", () => {
  const schema = getSchema(createDocumentEditorExtensions());
  const { read, write } = createEditorText(schema);
  const first = read("_a_\n\nb").child(0);
  const added = ["c", "d"].map((words) => schema.node("paragraph", null, schema.text(words)));
  const page = (...blocks: Node[]) => schema.node("doc", null, blocks);
  expect(write(page(...added))).toBe("c\n\nd");
  expect(write(page(...added, first.copy(first.content)))).toBe("c\n\nd\n\n_a_");
});

test("a newer text is written as it came, also with blocks that the editor has kept from the last one", () => {
  const schema = getSchema(createDocumentEditorExtensions());
  const { read, write } = createEditorText(schema);
  const kept = read("a\n\nb\n\n\nc").children.slice(1);
  read("b\n\n\nc");
  expect(write(schema.node("doc", null, kept))).toBe("b\n\n\nc");
});

test("code that has come without its end takes in nothing that is added below", () => {
  const schema = getSchema(createDocumentEditorExtensions());
  const { read, write } = createEditorText(schema);
  const doc = read("~~~~js\na");
  expect(write(doc)).toBe("~~~~js\na");
  const added = schema.node("paragraph", null, schema.text("b"));
  expect(write(doc.copy(doc.content.addToEnd(added)))).toBe("~~~~js\na\n~~~~\n\nb");
});

const text = (words: string, ...marks: string[]) => ({
  type: "text",
  text: words,
  marks: marks.map((type) => ({ type })),
});
const block = (type: string, ...content: object[]) => ({ type, content });
const paragraph = (words: string) => block("paragraph", text(words));
const lineBreak = { type: "hardBreak" };
const lineEnd = { type: "hardBreak", attrs: { isLineEnd: true } };
const boldBreak = { type: "hardBreak", marks: [{ type: "bold" }] };

const address = "http://x.cn/手册?a=b&c=d";
const bareLink = {
  ...text(address),
  marks: [{ type: "link", attrs: { href: address } }],
};

const numbers = (start: number | null, count: number) => ({
  ...block("orderedList", ...Array(count).fill(block("listItem", block("paragraph", text("a"))))),
  attrs: { start },
});

test.each([
  [block("paragraph", text("bold ", "bold"), text("next")), "**bold** next"],
  [block("paragraph", text("a", "code"), text(" ", "code", "lineEnd"), text("b", "code")), "`a b`"],
  [block("paragraph", text("a "), lineBreak), "a"],
  [block("paragraph", text("a", "bold"), boldBreak, text("b")), "**a**\\\nb"],
  [block("paragraph", text("a"), boldBreak, text(" ", "lineEnd"), text("b", "bold")), "a\\\n**b**"],
  [block("paragraph", text("      a")), "a"],
  [block("paragraph", text("a\n\n  b")), "a\\\n\\\nb"],
  [block("paragraph", text("a\n\n# b", "code")), "`a`\\\n\\\n`# b`"],
  [block("paragraph", text("一"), lineBreak, lineEnd, text("二")), "一\\\n\\\n二"],
  [block("paragraph", text("http://x.cn/_a_(b) _a_")), "http://x.cn/_a_(b) \\_a\\_"],
  [block("paragraph", text("(http://x.cn/a)"), lineBreak, text("b")), "(<http://x.cn/a>)\\\nb"],
  [paragraph("#标签 # ==高== \\#"), "#标签 # ==高== \\\\#"],
  [block("paragraph", text("# 号")), "\\# 号"],
  [[paragraph("["), paragraph("a")], "[\n\na"],
  [paragraph("http://x.cn/\\$a www.\\["), "http://x.cn/\\$a www.\\\\["],
  [
    block("paragraph", text("\\"), {
      ...text("a["),
      marks: [{ type: "link", attrs: { href: "/b" } }],
    }),
    "\\\\[a\\[](/b)",
  ],
  [paragraph("http://x.cn/a</b>"), "<http://x.cn/a>\\</b>"],
  [
    block("paragraph", text("见"), {
      ...text("a@b_c.cn"),
      marks: [{ type: "link", attrs: { href: "mailto:a@b_c.cn" } }],
    }),
    "见[a@b_c.cn](mailto:a@b_c.cn)",
  ],
  [block("paragraph", text("见 "), bareLink), `见 ${address}`],
  [block("paragraph", text("见\\"), bareLink), `见\\\\<${address}>`],
  [block("heading", text("a"), text(" ", "lineEnd"), text("b")), "# a b"],
  [block("heading", text("a # ")), "# a \\#"],
  [block("paragraph", text("a"), text(" ", "lineEnd")), "a"],
  [block("codeBlock", text("```")), "````\n```\n````"],
  [block("taskList", block("taskItem", block("paragraph", lineBreak))), "- [ ] &#x20;"],
  [block("sourceBlock", text("<!-- without its end", "source")), "\\<!-- without its end"],
  [block("paragraph", text("$x$ $HOME, "), text("$PATH", "code")), "$x$ \\$HOME, `$PATH`"],
  [["$$", "x", "$$", "$$", "y"].map(paragraph), "$$\n\nx\n\n$$\n\n\\$$\n\ny"],
  [
    block("table", block("tableRow", block("tableHeader", paragraph("$a|b$")))),
    "| $a\\vert b$ |\n| --- |",
  ],
  [
    block("table", block("tableRow", block("tableHeader", ...["$$", "x", "$$"].map(paragraph)))),
    "| \\$\\$<br>x<br>\\$\\$ |\n| --- |",
  ],
  [
    block(
      "bulletList",
      block(
        "listItem",
        paragraph("a"),
        block("table", block("tableRow", block("tableHeader", paragraph("b")))),
        paragraph("c"),
      ),
      block("listItem", block("paragraph", text("<div>", "source"), text("_d_</div>"))),
    ),
    "- a\n  | b |\n  | --- |\n\n  c\n- <div>_d_</div>",
  ],
  [
    block(
      "table",
      block("tableRow", block("tableHeader", block("paragraph", text("粗：", "bold"), text("后")))),
    ),
    "| **粗：**后 |\n| --- |",
  ],
  [[numbers(1, 2), numbers(3, 1), numbers(1, 1)], "1. a\n2. a\n\n3. a\n\n1) a"],
  [numbers(null, 1), "1. a"],
])("%j is written as %j", (content, markdown) => {
  const schema = getSchema(createDocumentEditorExtensions());
  const doc = schema.nodeFromJSON(block("doc", ...[content].flat()));
  expect(createEditorText(schema).write(doc)).toBe(markdown);
});

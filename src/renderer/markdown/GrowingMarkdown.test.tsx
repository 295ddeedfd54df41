// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, test } from "vitest";
import { GrowingMarkdown } from "./GrowingMarkdown";

const components = {};

/** Draws a text again and again in one place; answers what then stands there. */
function page() {
  const host = document.createElement("div");
  const root = createRoot(host);
  return (source: string, isStreaming = false) => {
    const props = { source, components, isStreaming };
    act(() => root.render(<GrowingMarkdown {...props} />));
    return host;
  };
}

const texts = {
  lists:
    "# a\n\n1. one\n\n1. two\n   more\n\n   para\n2. three\n- b\n  - c\n\n- [ ] d\n\n* other\n",
  "blocks with empty lines":
    "```js\na\n\n\nb\n```\n> q\n> r\nlazy\n\n$$\nx\n\ny\n$$\nend\n~~~\n```\n~~~~\nx\n***\na\n---\n",
  tables: "before\n| a | b |\n|--|--|\n| 1 | **2** |\nafter\n\n| x\n\n<div>\n\n<b>x</b>\n",
  "lines that change their mind":
    "- a\n-\n- b\n--\n* * *\n1. a\n\n1\n\n2. b\n2) c\ntext\n#\n#x\n``` a`b\n***c***\n+\n\n    code\n\n    more\n\n> q\n\n> r\n***\n\n***bold***\n",
  "formulas of several lines":
    "a\n\\[\nx = a\n+ b\n\\]\n\n$$\ny\n- c\n$$\nend\n\nwith \\[\nx = 1\n\\]\nend\n\nand \\[\ny = 1\n\nz = 2\n\\]\nend\n",
  "targets that come later":
    "see [x][d], [e], [^1] and [^2]\n\n- [d]\n\n[d]: http://x.y/z\n\n[^1]: a **b**\n    c\n[e]: /q",
};

test.each(Object.entries(texts))("reads %s alike, however they arrive", (_, text) => {
  const drawn = page()(text).innerHTML;
  for (const isStreaming of [true, false]) {
    const draw = page();
    for (let length = 1; length < text.length; length++) draw(text.slice(0, length), isStreaming);
    expect(draw(text).innerHTML).toBe(drawn);
  }
});

const count = (amount: number, line: (number: number) => string) =>
  Array.from({ length: amount }, (_, index) => line(index + 1)).join("");

/** So many of them are too much for one paragraph. */
const MARKS = "**a** ".repeat(6);

interface RealText {
  text: string;
  /** What is drawn in the end, and how many of it. */
  drawn: [selector: string, amount: number];
  /** What must not show on the way there. */
  never?: string;
  neverSaid?: RegExp;
}

const realTexts: Record<string, RealText> = {
  "an address in a Chinese sentence": {
    text: "请先打开https://docs.example.com/start，然后登录。",
    drawn: ["a[href='https://docs.example.com/start']", 1],
  },
  "a list below a line": {
    text: "可以从两处入手：\n- 登录页\n- [ ] 首页\n\n1. 先测\n2. 再改",
    drawn: ["li", 4],
    never: "h1, h2",
  },
  "a link with a long address": {
    text: "见[文档](https://docs.example.com/a/long/one)和![图](https://example.com/a.png)",
    drawn: ["a, img", 2],
    never: "a:not([href$='one'])",
  },
  "bold words and signs": {
    text: "**结论：**把 $(price)，$HOME 和 __路径__ 都改掉 🎉",
    drawn: ["strong", 2],
    never: "em, code",
  },
  "marked words as soon as they begin": {
    text: "**结论：**API**限流**是 `a**b` 的 ***错***，~~不~~改 **x `y` z** 与 *它*。\n- **2** 处",
    drawn: ["strong, em, code, del", 10],
    neverSaid: /[`~]|\*(?!\*b)(?<!a\*\*?)/,
  },
  "signs between figures": {
    text: "尺寸是 300*200，2**3 = 8，3 * 4 = 12\n\n最优解 $x^*$ 是一个，$x^{*}$ 是另一个",
    drawn: ["p", 2],
    never: "em, strong",
    neverSaid: /[是一个]\*/,
  },
  "a table below a line": {
    text: "对比如下：\n\n| 指标 | 变化 |\n|:--|--:|\n| 崩溃率 | −53% |\n\n完",
    drawn: ["th, td", 4],
    never: "p + p:not(:last-child), h2",
  },
  "diagrams in lists and quotes": {
    text: "1. 流程\n\n   ```mermaid\n   graph LR\n   a-->b\n   ```\n\n> ```echarts\n> {}\n> ```\n> 完",
    drawn: ["li code.language-mermaid, blockquote code.language-echarts", 2],
  },
  "much code below a line": {
    text: `查询：\n\`\`\`sql\n${count(200, (line) => `${MARKS} ${line}\n`)}\`\`\`\n**完**`,
    drawn: ["code.language-sql, p > strong", 2],
  },
  "a long list": {
    text: count(200, (item) => `- ${item} ${MARKS}\n`),
    drawn: ["li > strong:first-of-type", 200],
  },
  "a long table": {
    text: `| a | b |\n|--|--|\n${count(200, (row) => `| ${row} | ${MARKS} |\n`)}\n后`,
    drawn: ["table:only-of-type > tbody > tr", 200],
  },
};

test.each(Object.entries(realTexts))("shows %s, at once and in pieces", (_, real) => {
  const { text, drawn, never = "never", neverSaid = /\p{Surrogate}/u } = real;
  const atOnce = page()(text);
  expect(atOnce.querySelectorAll(drawn[0])).toHaveLength(drawn[1]);
  const draw = page();
  const piece = Math.ceil(text.length / 100);
  for (let length = piece; length < text.length; length += piece) {
    const host = draw(text.slice(0, length), true);
    expect(host.querySelector(never)?.outerHTML).toBeUndefined();
    expect(host.textContent).not.toMatch(neverSaid);
  }
  expect(draw(text).innerHTML).toBe(atOnce.innerHTML);
});

test("Chinese that a program has wrapped reads as one", () => {
  const lines = [
    "本项目是桌面端的部署脚本，负责把构建好的安装包上传到内部的",
    "镜像站，并且在灰度发布的过程中逐步调整比例。脚本本身不保存",
    "任何密钥。",
  ];
  const host = page()(`> ${lines.join("\n> ")}`);
  expect(host.querySelector("p")?.innerHTML).toBe(lines.join(""));
});

test.each(["*中 _文\n", "中 <!-- 文\n"])("of thousands of %j, all keep their lines", (line) => {
  const lines = line.repeat(3000);
  const host = page()(`${lines}\n**c**`);
  expect(host.querySelector(".whitespace-pre-wrap")?.textContent?.trim()).toBe(lines.trim());
  expect(host.querySelector("strong")?.textContent).toBe("c");
});

test.each(["a\n=\n", "> a\n> =\n"])(
  "of thousands of headings like %j most stay as they are written",
  (heading) => {
    const host = page()(heading.repeat(3000));
    expect(host.querySelectorAll("h1").length).toBeLessThanOrEqual(1000);
    expect(host.textContent).toContain(heading.repeat(2).trim());
  },
);

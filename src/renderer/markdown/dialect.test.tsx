import { toJsxRuntime } from "hast-util-to-jsx-runtime";
import type { Root } from "mdast";
import { toHast } from "mdast-util-to-hast";
import { Fragment, jsx, jsxs } from "react/jsx-runtime";
import { renderToStaticMarkup } from "react-dom/server";
import remarkParse from "remark-parse";
import { unified } from "unified";
import { expect, test } from "vitest";
import { zavikRemarkPlugins } from "./dialect";
import { prepareWebMarkdownSource } from "./sourceText";

const reader = unified().use(remarkParse).use(zavikRemarkPlugins);

function html(markdown: string) {
  const text = reader.runSync(reader.parse(prepareWebMarkdownSource(markdown))) as Root;
  return renderToStaticMarkup(toJsxRuntime(toHast(text), { Fragment, jsx, jsxs }));
}

test.each([
  ["**你好。**世界", "<p><strong>你好。</strong>世界</p>"],
  ["\\*\\*粗\\*\\*，&#42;&#42;体&#42;&#42;", "<p><strong>粗</strong>，<strong>体</strong></p>"],
  ["用Git\\*\\*管理\\*\\*v2", "<p>用Git<strong>管理</strong>v2</p>"],
  ["`\\*\\*a\\*\\*` \\*\\*b\\*\\*", "<p><code>\\*\\*a\\*\\*</code> <strong>b</strong></p>"],
  ["\\` <b>b</b> \\*\\*粗\\*\\* `c`", "<p>` b <strong>粗</strong> <code>c</code></p>"],
  ["a`b\n\n\\*\\*粗\\*\\* `c`", "<p>a`b</p>\n<p><strong>粗</strong> <code>c</code></p>"],
  ["~~~\n\n\\*\\*a\\*\\*\n~~~", "<pre><code>\n\\*\\*a\\*\\*\n</code></pre>"],
  ["`~/a` <b>b</b> `c~`", "<p><code>~/a</code> b <code>c~</code></p>"],
  [
    "src/\\*\\*/a 和 b/\\*\\*/c，2\\*\\*3 和 4\\*\\*5，\\*\\*\\*\\*\\*",
    "<p>src/**/a 和 b/**/c，2**3 和 4**5，*****</p>",
  ],
  ["~~~\n\\*\\*a\\*\\*\n~~~", "<pre><code>\\*\\*a\\*\\*\n</code></pre>"],
  ["~~删~~除，3~5 天或 7~8 天", "<p><del>删</del>除，3~5 天或 7~8 天</p>"],
  ["尺寸 10*20*30，**3**0 *个*", "<p>尺寸 10*20*30，<strong>3</strong>0 <em>个</em></p>"],
  [
    '用 <Link to="/a">甲</Link> 或 <br/>',
    "<p>用 &lt;Link to=&quot;/a&quot;&gt;甲&lt;/Link&gt; 或 <br/>\n</p>",
  ],
  ["[结论]: 周三上线\n\n[时间]: 12:30", "<p>[结论]: 周三上线</p>\n<p>[时间]: 12:30</p>"],
  [
    "见 [a]、[b]\n\n[a]: /c\n\n- [b]: 甲",
    '<p>见 <a href="/c">a</a>、[b]</p>\n<ul>\n<li>[b]: 甲</li>\n</ul>',
  ],
  ["> 一\n> 二", "<blockquote>\n<p>一<br/>\n二</p>\n</blockquote>"],
  [
    "| a |\n|--|\n| 一<br>二 |",
    "<table><thead><tr><th>a</th></tr></thead><tbody><tr><td>一<br/>\n二</td></tr></tbody></table>",
  ],
])("reads %s as it is meant", (markdown, expected) => expect(html(markdown)).toBe(expected));

test.each([
  ["`a || b`", "x", ["a || b", "x"]],
  ["$|x|$", "`ls | wc`", ["|x|", "ls | wc"]],
  ["a \\| b", "c | d | e", ["a | b", "c | d | e"]],
])("keeps all of the row | %s | %s |", (first, second, cells) => {
  const table = html(`| 1 | 2 |\n|---|---|\n| ${first} | ${second} |`);
  const found = [...table.matchAll(/<td>(.*?)<\/td>/g)].map(([, cell = ""]) =>
    cell
      .replace(/<[^>]*>/g, "")
      .replaceAll("\\vert", "|")
      .replace("| x", "|x"),
  );
  expect(found).toEqual(cells);
});

test("a table right below another one goes on with it, and loses nothing", () => {
  const text = html("| a | b |\n|--|--|\n| c | d | e |\n|--|--|--|\n| f | g | h |");
  expect(text).toContain("d | e");
  expect(text).toContain("g | h");
});

test("code right below a table is no row of it, nor is the next item or table", () => {
  const table = "| a |\n|---|\n| b |\n";
  const text = html(`${table}\`\`\`sh\nls | wc\n\`\`\`\n${table.replaceAll("|\n", "|---|\n")}`);
  expect(text).toContain("ls | wc");
  expect(text.match(/<table>/g)).toHaveLength(2);
  expect(html("- 一\n  | a |\n  |---|\n- `c | d`")).toContain("<code>c | d</code>");
});

const link = (address: string) => `<a href="${address}">${address}</a>`;

test.each([
  ["打开https://a.b/c，然后登录。", `<p>打开${link("https://a.b/c")}，然后登录。</p>`],
  [
    "（https://a.b/c(d)）。**重点**",
    `<p>（${link("https://a.b/c(d)")}）。<strong>重点</strong></p>`,
  ],
  ["“www.a.b”", '<p>“<a href="http://www.a.b">www.a.b</a>”</p>'],
  ["[甲，https://a.b，乙](https://c.d)", '<p><a href="https://c.d">甲，https://a.b，乙</a></p>'],
  [
    "https://a.b/c, and https://d.e.",
    `<p>${link("https://a.b/c")}, and ${link("https://d.e")}.</p>`,
  ],
])("finds the addresses of %s", (markdown, expected) => expect(html(markdown)).toBe(expected));

const formula = (tex: string) => `<code class="language-math">${tex}</code>`;
const inline = (tex: string) => `<code class="language-math-inline">${tex}</code>`;

test.each([
  ["$x_1$ 行内", `<p>${inline("x_1")} 行内</p>`],
  [
    "$ E = mc^2 $，$n$2 次，见 $a=b$(1)",
    `<p>${inline("E = mc^2")}，${inline("n")}2 次，见 ${inline("a=b")}(1)</p>`,
  ],
  [
    "\\( f(x) \\) 和 \\(\\text{速度}\\)，\\(可选\\) \\[TODO\\]",
    `<p>${inline("f(x)")} 和 ${inline("\\text{速度}")}，(可选) [TODO]</p>`,
  ],
  [
    "由\n\\[\nx = 1\n\\]\n得 \\[ x^2 \\]",
    `<p>由</p>\n${formula("x = 1")}\n<p>得 ${formula("x^2")}</p>`,
  ],
  ["`\\(x\\)` 花 $ 5 或 $ 10", "<p><code>\\(x\\)</code> 花 $ 5 或 $ 10</p>"],
  ["从 $5 降到 **$3**", "<p>从 $5 降到 <strong>$3</strong></p>"],
  ["[US$价](/a)和[HK$价](/b)", '<p><a href="/a">US$价</a>和<a href="/b">HK$价</a></p>'],
  [
    "jQuery $('.a')，^b$，$.ajax()，$HOME和$PATH",
    "<p>jQuery $(&#x27;.a&#x27;)，^b$，$.ajax()，$HOME和$PATH</p>",
  ],
  ["$HOME/$USER，$key=>$value，$5/$10，A$", "<p>$HOME/$USER，$key=&gt;$value，$5/$10，A$</p>"],
  ["[a](/b_\\(c\\)) \\(d\\)", `<p><a href="/b_(c)">a</a> ${inline("d")}</p>`],
  ["$速度$，$n$th", `<p>${inline("速度")}，${inline("n")}th</p>`],
  ["$$x$$ 之后\n\n**完**", `<p>${formula("x")} 之后</p>\n<p><strong>完</strong></p>`],
  ["即 \\[\nx = 1\n\\]\n\n**完**", `<p>即 ${formula("x = 1")}</p>\n<p><strong>完</strong></p>`],
  [
    "即 \\[\nx = 1\n\ny = 2\n\\]\n\n**完**",
    `<p>即 ${formula("x = 1\n%\ny = 2")}</p>\n<p><strong>完</strong></p>`,
  ],
  [
    "即 $$x^2$$\n\n设 a = b\n\n$$\ny\n$$",
    `<p>即 ${formula("x^2")}</p>\n<p>设 a = b</p>\n${formula("y")}`,
  ],
  ["- $$x$$\n- 二", `<ul>\n<li>${formula("x")}</li>\n<li>二</li>\n</ul>`],
  ["`$$x$$`", "<p><code>$$x$$</code></p>"],
  [
    "$$ \\begin{x}\na\n\\end{x} $$\n\n完",
    `<p>${formula("\\begin{x}\na\n\\end{x}")}</p>\n<p>完</p>`,
  ],
  ["$$\na \\\\ b\n$$", formula("\\begin{aligned}\na \\\\ b\n\\end{aligned}")],
  ["$$\na \\\\n b\n$$", formula("\\begin{aligned}\na \\\\\n b\n\\end{aligned}")],
  ["$$\n\\begin{cases}a \\\\ b\\end{cases}\n$$", formula("\\begin{cases}a \\\\ b\\end{cases}")],
])("finds the formula of %j", (markdown, expected) => expect(html(markdown)).toBe(expected));

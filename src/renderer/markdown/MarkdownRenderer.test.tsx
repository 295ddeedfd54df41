// @vitest-environment happy-dom
import { act } from "react";
import { createRoot, type Root } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { afterEach, expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { ThemeProvider } from "@/renderer/kit/theme";
import { toasts } from "@/renderer/kit/toast";
import { MarkdownRenderer } from "./MarkdownRenderer";
import { type TickTask, useInteractiveMarkdownChecklist } from "./taskLists/checklist";

afterEach(() => toasts.set([]));

const persist = vi.fn<(tick: TickTask, editSummary: string) => Promise<void>>();

interface EventBodyProps {
  shown: string;
  saved: string;
}

function EventBody({ shown, saved }: EventBodyProps) {
  const tasks = useInteractiveMarkdownChecklist(saved, persist);
  return <MarkdownRenderer content={shown} interactiveTaskLists={tasks} />;
}

async function draw(shown: string, saved = shown, root?: Root) {
  const host = document.createElement("div");
  await act(async () =>
    (root ?? createRoot(host)).render(
      <MemoryRouter>
        <ThemeProvider>
          <LocaleProvider>
            <EventBody shown={shown} saved={saved} />
          </LocaleProvider>
        </ThemeProvider>
      </MemoryRouter>,
    ),
  );
  return host;
}

test("draws the HTML that does no harm, and formulas and code within it", async () => {
  const text = await draw(`## 放量 前

<details open><summary>**a**</summary>

**粗** $x$

</details>

<script>act()</script><style>*{}</style><iframe src="https://example.com"></iframe>
<img src="\\\\server\\a.png" onerror="act()"><a href="javascript:act()" style="position:fixed">b</a>
<picture><source srcset="//server/b.png"><img src="https://example.com/c.png" style="position:fixed"></picture>

[up](#放量-前), [out](https://example.com)`);
  expect(text.querySelector("details strong")?.textContent).toBe("粗");
  expect(text.querySelector("script, style, iframe, source, [onerror]")).toBeNull();
  expect(text.innerHTML).not.toMatch(/"\/\/server|javascript|fixed|\*{}/);
  expect(text.querySelector("h2")?.id).toBe("user-content-放量-前");
  const [up, out] = text.querySelectorAll("a[href]");
  expect(up?.hasAttribute("target")).toBe(false);
  expect(out?.getAttribute("target")).toBe("_blank");
});

test.each([
  [
    "用 List<String> 存\n\n<script> 不再需要\n\n- <b>粗</b>",
    "用 List<String> 存 <script> 不再需要 粗",
  ],
  ["<?php\n\n<script setup> 与 <App /> 用 <input>", "<?php <script setup> 与 <App /> 用 <input>"],
  [
    "<div>\nMap<K> <groupId>a</groupId>\n</div>\n\n`</title>` 缺 <title>",
    "Map<K> <groupId>a</groupId> </title> 缺 <title>",
  ],
  ["<!-- 备注\n\n周五前要签", "<!-- 备注 周五前要签"],
  ["见 [a][1]\n\n[1]: /b\n[2]: /c\n\n[^1]: 附注", "见 a [2]: /c 1附注"],
])("%j is read as %j", async (written, read) => {
  expect((await draw(written)).textContent?.replace(/\s+/g, " ").trim()).toBe(read);
});

const body = `# 发布

- [ ] 同名
- [x] **粗** \`code\`

\`\`\`
- [ ] 同名
\`\`\`

@[片](bilibili:BV1xx411c7mD)
* [ ] 同名

  + [ ] 里面
1. [ ] 有序
> - [ ] 引用`;

test.each([
  [0, "- [ ] 同名\n- [x]", "- [x] 同名\n- [x]", "同名"],
  [1, "- [x] **粗**", "- [ ] **粗**", "**粗** `code`"],
  [2, "* [ ] 同名", "* [x] 同名", "同名"],
  [3, "+ [ ] 里面", "+ [x] 里面", "里面"],
  [4, "1. [ ] 有序", "1. [x] 有序", "有序"],
  [5, "> - [ ] 引用", "> - [x] 引用", "引用"],
])(
  "box %i ticks its own line, also where others have moved it",
  async (box, before, after, label) => {
    persist.mockResolvedValue();
    const shown = body.replace("# 发布\n", "");
    const text = await draw(shown, body);
    await act(async () => text.querySelectorAll<HTMLElement>("[role=checkbox]")[box]?.click());
    const [tick, editSummary] = persist.mock.lastCall ?? [];
    expect(tick?.(`- [ ] 新的\n${body}`)).toBe(`- [ ] 新的\n${body.replace(before, after)}`);
    expect(editSummary).toBe(`更新核对项：${label}`);
  },
);

test("a box whose line has changed saves nothing", async () => {
  persist.mockClear();
  const other = await draw("- [ ] a", "- [x] a");
  await act(async () => other.querySelector<HTMLElement>("[role=checkbox]")?.click());
  expect(persist).not.toHaveBeenCalled();

  persist.mockImplementation(async (tick) => void tick("- [x] a"));
  const late = await draw("- [ ] a");
  await act(async () => late.querySelector<HTMLElement>("[role=checkbox]")?.click());
  expect(toasts.get().map(({ message }) => message)).toEqual(
    Array(2).fill("正文已变更，请刷新页面后再试"),
  );
});

test("one task is saved at a time, and a refusal is told", async () => {
  persist.mockClear();
  let refuse = (_: Error) => {};
  persist.mockReturnValue(
    new Promise((_, reject) => {
      refuse = reject;
    }),
  );
  const text = await draw("- [ ] a\n- [ ] b");
  const [first, second] = text.querySelectorAll<HTMLElement>("[role=checkbox]");
  await act(async () => first?.click());
  expect(first?.getAttribute("aria-busy")).toBe("true");
  await act(async () => second?.click());
  expect(persist).toHaveBeenCalledTimes(1);
  await act(async () => refuse(new Error("409")));
  expect(toasts.get()[0]?.message).toBe("无法更新核对项，请稍后重试");
  expect(first?.getAttribute("aria-busy")).toBe("false");
});

test("shows videos where their lines stand, and no others", async () => {
  const text = await draw(`前
@[a "b" & <c>](bilibili:BV1xx411c7mD)
句中 @[二](bilibili:BV1xx411c7mE) 后 [错](bilibili:BV12)

\`\`\`
@[码](bilibili:BV1xx411c7mF)
\`\`\``);
  const players = [...text.querySelectorAll("iframe")];
  expect(players.map(({ title }) => title)).toEqual(['a "b" & <c>', "二"]);
  expect(players[0]?.src).toBe(
    "https://player.bilibili.com/player.html?bvid=BV1xx411c7mD&high_quality=1&danmaku=0",
  );
  expect(text.querySelector("[role=status]")?.textContent).toBe("视频无法播放");
});

test.each([
  ["甲\n\n在读\n\n丙", "新\n\n甲\n\n又新\n\n在读\n\n丙改了"],
  ["- 甲\n- 在读", "新\n\n- 新\n- 甲\n- 在读"],
  ["- [ ] 甲\n- [ ] 在读", "- [ ] 新\n- [x] 甲\n- [ ] 在读"],
  ["| 表 |\n| --- |\n| 在读 |", "新\n\n| 表 |\n| --- |\n| 新 |\n| 在读 |"],
])("what is read in %j stays when others make %j of it", async (before, after) => {
  const host = document.createElement("div");
  const root = createRoot(host);
  const read = () =>
    [...host.querySelectorAll("p, li, td")].findLast((part) => part.textContent?.trim() === "在读");
  await draw(before, before, root);
  const element = read();
  const moves = new MutationObserver(() => {});
  moves.observe(host, { childList: true, subtree: true });
  await draw(after, after, root);
  expect(element && read() === element).toBe(true);
  const removed = moves.takeRecords().flatMap(({ removedNodes }) => [...removedNodes]);
  expect(removed.filter((part) => part.contains(element ?? null))).toEqual([]);
});

// @vitest-environment happy-dom
import { act } from "react";
import { createRoot } from "react-dom/client";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { LocaleProvider } from "@/renderer/i18n/locale";
import { ThemeProvider } from "@/renderer/kit/theme";
import { AgentMarkdownRenderer } from "./AgentMarkdown";

// What comes with the first code that is drawn; loading it takes no time of the tests.
import "@/renderer/markdown/code/MarkdownFencedCodeBlock";

async function draw(content: string, isStreaming = false) {
  const host = document.createElement("div");
  await act(async () =>
    createRoot(host).render(
      <MemoryRouter>
        <ThemeProvider>
          <LocaleProvider>
            <AgentMarkdownRenderer content={content} isStreaming={isStreaming} />
          </LocaleProvider>
        </ThemeProvider>
      </MemoryRouter>,
    ),
  );
  await act(() => vi.dynamicImportSettled());
  return host;
}

test.each([
  "<script>act()</script>",
  '<img src="x" onerror="act()">',
  '<iframe src="https://example.com"></iframe>',
  "<style>* { position: fixed; inset: 0 }</style>",
  '- <div style="position: fixed; inset: 0" onclick="act()">\n\n  over all\n\n  </div>',
  "text <b onmouseover=act()>here</b> `<i>`",
])("shows %s as it is written", async (html) => {
  const text = await draw(html);
  expect(text.querySelector("script, img, iframe, style, b, i, [style], [onclick]")).toBeNull();
  expect(text.textContent).toContain(html.replace(/^- |`/g, "").split("\n")[0]);
});

test.each([
  ["[x](javascript:act())", null],
  ["[x](JavaScript&colon;act())", null],
  ["[x](data:text/html,<script>act()</script>)", null],
  ["[x](vbscript:act())", null],
  ["[x](https://example.com/a)", "https://example.com/a"],
  ["[x](mailto:ann@example.com)", "mailto:ann@example.com"],
  ["[x](tel:+4912)", "tel:+4912"],
  ["[x](file:///home/ann/plan.md)", "file:///home/ann/plan.md"],
  ["[x](C:\\Users\\ann\\plan.md)", "C:\\Users\\ann\\plan.md"],
  ["[x](./plan.md)", "./plan.md"],
  ["[x](/events/weekly)", "/feed/weekly"],
  ["[x][y]\n\n[y]: javascript:act()", null],
])("leads from %s to %s", async (markdown, address) => {
  const text = await draw(markdown);
  expect(text.querySelector("a")?.getAttribute("href") ?? null).toBe(address);
  expect(text.textContent).toContain("x");
});

test.each([
  ["nested quotes", `${">".repeat(10_000)} deep`],
  [
    "nested lists",
    Array.from({ length: 300 }, (_, depth) => `${"  ".repeat(depth)}- x`).join("\n"),
  ],
  ["a megabyte in one line", "long ".repeat(200_000)],
  ["emphasis that never ends", "**a".repeat(50_000)],
  ["brackets that end nothing", "a]".repeat(30_000)],
  ["an address that never ends", `https://a.b/${",".repeat(60_000)}c，${"h-".repeat(30_000)}`],
  ["a fence that is none", `${"`".repeat(60_000)} x\n${"`".repeat(50_000)}x\``],
  ["a gap in a line", `x${" ".repeat(90_000)}x`],
  ["a fence that never closes", `\`\`\`\n${"x\n".repeat(50_000)}`],
])("shows %s in time", async (_, excess) => {
  const start = process.cpuUsage();
  const text = await draw(`**before**\n\n${excess}`);
  expect(text.querySelector("strong")?.textContent).toBe("before");
  const letters = (written: string | null) => written?.replace(/[\s`-]/g, "");
  expect(letters(text.textContent)).toBe(`before${letters(excess)}`);
  expect(process.cpuUsage(start).user / 1000).toBeLessThan(2000);
});

test("a link to a place of the text scrolls there and leaves the page's address alone", async () => {
  const text = await draw("See[^1].\n\n[^1]: the note");
  document.body.append(text);
  const note = text.querySelector("#note-1") as HTMLElement;
  note.scrollIntoView = vi.fn();
  const address = location.href;
  text.querySelector("a")?.click();
  expect(note.scrollIntoView).toHaveBeenCalled();
  expect(location.href).toBe(address);
});

test.each([
  ["waits for the rest", "```zavik-event\n", true, false],
  ["shows the rest that never came", "```zavik-event\n", false, true],
  ["shows other code as it arrives", "```json\n", true, true],
])("of data of which only the beginning is there it %s", async (_, fence, isStreaming, isShown) => {
  const text = await draw(`这是最新的一条动态：\n\n${fence}{"title":"周会`, isStreaming);
  expect(text.textContent.includes("周会")).toBe(isShown);
});
